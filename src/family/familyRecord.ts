import { ShownError, unwrapResponseData } from '@/app/http/reply';

/** The family of a parent or learner, as far as the reader may know it. */
export type FamilyRecord = {
  scope: { schoolYear: Named; school: Named };
  /** Under whom the family is on record. */
  parent: { id: number; displayName: string };
  parents: FamilyParent[];
  children: FamilyChild[];
  siblings: FamilySibling[];
};

type Named = { id: number; name: string };
export type FamilyContact = { type: 'phone' | 'email'; value: string };
export type FamilyParent = {
  id: number;
  displayName: string;
  relationshipLabels: string[];
  contacts: FamilyContact[];
  profilePhotoReady: boolean;
};
type FamilyLearner = {
  id: number;
  displayName: string;
  grade: Named & { level: number };
  section: Named;
  profilePhotoReady: boolean;
  isActive: boolean;
};
export type FamilyChild = FamilyLearner & { relationship: { value: string; label: string } };
export type FamilySibling = FamilyLearner & {
  siblingType: string;
  /** 1 for the eldest. */
  ageOrder: number | null;
};

type Wire = Record<string, unknown>;

const asRecord = (value: unknown): Wire =>
  value && typeof value === 'object' && !Array.isArray(value) ? (value as Wire) : {};

const asList = (value: unknown): Wire[] => (Array.isArray(value) ? value.map(asRecord) : []);

const isOn = (value: unknown) => value === true || value === 1 || value === '1';

function idOf(value: unknown): number | null {
  const isWritten = typeof value === 'number' || (typeof value === 'string' && /^[1-9]\d*$/.test(value));
  const id = isWritten ? Number(value) : 0;
  return Number.isSafeInteger(id) && id > 0 ? id : null;
}

function textOf(value: unknown, most = 180): string {
  if (typeof value !== 'string') return '';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not reach the screen
  const spaced = value.replace(/[\u0000-\u001f\u007f\s]+/g, ' ');
  return spaced.trim().slice(0, most);
}

function wholeNumber(value: unknown): number | null {
  if (value === null || value === '') return 0;
  const number = typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN;
  return Number.isSafeInteger(number) ? number : null;
}

/** Entries that lack what they need are left out, and so is one that comes again. */
function entriesOf<Entry extends { id: number }>(
  value: unknown,
  read: (entry: Wire) => Entry | null,
): Entry[] {
  const entries = new Map<number, Entry>();
  for (const wire of asList(value)) {
    const entry = read(wire);
    if (entry && !entries.has(entry.id)) entries.set(entry.id, entry);
  }
  return [...entries.values()];
}

function named(value: unknown, ...keys: string[]): Named | null {
  const wire = asRecord(value);
  const id = idOf(wire.id);
  const name = textOf(keys.map((key) => wire[key]).find((text) => text !== undefined && text !== null));
  return id && name ? { id, name } : null;
}

const labelsOf = (value: unknown): string[] => [
  ...new Set((Array.isArray(value) ? value : []).map((label) => textOf(label, 100)).filter(Boolean)),
];

function contactsOf(value: unknown): FamilyContact[] {
  return asList(value).flatMap((wire) => {
    const type = textOf(wire.type, 20).toLowerCase();
    const contact = textOf(wire.value);
    return contact && (type === 'phone' || type === 'email') ? [{ type, value: contact }] : [];
  });
}

function parentOf(wire: Wire): FamilyParent | null {
  const person = named(wire, 'display_name');
  const relationshipLabels = labelsOf(wire.relationship_labels);
  if (!person || relationshipLabels.length === 0) return null;
  return {
    id: person.id,
    displayName: person.name,
    relationshipLabels,
    contacts: contactsOf(wire.contacts),
    profilePhotoReady: isOn(wire.profile_photo_ready),
  };
}

function learnerOf(wire: Wire): FamilyLearner | null {
  const person = named(wire, 'display_name');
  const grade = named(wire.grade, 'name', 'grade_name');
  const level = asRecord(wire.grade).level;
  const section = named(wire.section, 'name');
  if (!person || !grade || !section || wholeNumber(level ?? undefined) === null) return null;
  return {
    id: person.id,
    displayName: person.name,
    grade: { ...grade, level: Number(level) },
    section,
    profilePhotoReady: isOn(wire.profile_photo_ready),
    isActive: wire.is_active === undefined || isOn(wire.is_active),
  };
}

const relationships = ['father', 'mother', 'guardian'];

function childOf(wire: Wire): FamilyChild | null {
  const learner = learnerOf(wire);
  const { value, label } = asRecord(wire.relationship);
  const relationship = { value: textOf(value, 20).toLowerCase(), label: textOf(label, 100) };
  if (!learner || !relationship.label || !relationships.includes(relationship.value)) return null;
  return { ...learner, relationship };
}

function siblingOf(wire: Wire): FamilySibling | null {
  const learner = learnerOf(wire);
  const siblingType = textOf(wire.sibling_type, 40);
  return learner && siblingType ? { ...learner, siblingType, ageOrder: wholeNumber(wire.age_order) } : null;
}

/** Reads a reply of the family-link service. Half a family would mislead, so a record that doesn't add up is refused. */
export function normalizeFamilyRecord(reply: { data?: unknown }): FamilyRecord {
  const wire = asRecord(unwrapResponseData<unknown>(reply));
  const { school_year, school } = asRecord(wire.scope);
  const scope = {
    schoolYear: named(school_year, 'label', 'year_label'),
    school: named(school, 'name', 'school_name'),
  };
  const owner = asRecord(wire.parent);
  const person = textOf(owner.firstname) && textOf(owner.lastname) ? named(owner, 'display_name') : null;
  const summary = asRecord(wire.summary);
  const labels = labelsOf(summary.relationship_labels);
  const children = entriesOf(wire.children, childOf);
  const siblings = entriesOf(wire.siblings, siblingOf);
  const isWhole =
    children.length > 0 &&
    wholeNumber(summary.children_count) === children.length &&
    wholeNumber(summary.siblings_count ?? siblings.length) === siblings.length;
  if (!scope.schoolYear || !scope.school || !person || !isWhole || labels.length === 0) {
    throw new ShownError('The family-link service returned an invalid family record.');
  }
  const parent = { id: person.id, displayName: person.name };
  const listed = entriesOf(wire.parents, parentOf);
  const parents = listed.length
    ? listed
    : [
        {
          ...parent,
          relationshipLabels: labels,
          contacts: contactsOf(wire.contacts),
          profilePhotoReady: false,
        },
      ];
  const mayCall = isOn(asRecord(wire.permissions).can_view_contacts);
  return {
    scope: { schoolYear: scope.schoolYear, school: scope.school },
    parent,
    parents: parents.map((entry) => (mayCall ? entry : { ...entry, contacts: [] })),
    children,
    siblings,
  };
}
