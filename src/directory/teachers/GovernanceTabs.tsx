/*
 * Draws the tabs in which a teacher's functions, coordinatorships, committees, subject areas and
 * employment status are edited. The tabs hold no draft of their own: they read the current values
 * from draft, take choices from loaded and report edits through change. Nothing is saved here.
 * Lists are replaced by new arrays and not altered in place, so a draft handed in stays as it was.
 * The table at the end names the tabs and their contents for whoever shows them.
 */
import { Plus, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { PreviewLink } from '@/app/documents/PreviewLink';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { Select } from '@/app/ui/Select';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { leavingText } from '../leaving';
import { committeeRoles } from './designationEntries';
import {
  type GovernanceDraft,
  periodNote,
  periodText,
  type TeacherGovernance,
  titleHint,
} from './governanceDraft';
import './GovernanceTabs.css';

/**
 * One shape for all tabs, so that any of them can be rendered the same way. A tab passes to change
 * only the fields it alters, which leaves the merging with the rest of the draft to the owner.
 */
type TabProps = {
  loaded: TeacherGovernance;
  draft: GovernanceDraft;
  change: (changes: Partial<GovernanceDraft>) => void;
};

/**
 * Ticking adds an entry and unticking removes it by key. The title of the 'other' function is kept
 * apart in otherTitle, and unticking does not clear it, so it is there again when the function is
 * ticked once more.
 */
function FunctionsTab({ loaded, draft, change }: TabProps) {
  // Keyed for two uses: whether a function is ticked, and the held entry from which its period
  // text is made.
  const held = new Map(draft.functions.map((entry) => [entry.key, entry]));
  const note = periodNote(loaded, draft);
  // Keyed by address, so functions that cite the same source share one link: three functions with
  // two addresses between them give two links. A function without an address adds none, though its
  // source still stands beside its name.
  const sources = new Map(
    loaded.functions.flatMap(({ source, source_url }) => (source_url ? [[source_url, source]] : [])),
  );
  // The end date takes the start as its minimum. A blank start is passed as undefined, so the end
  // then has no lower bound.
  return (
    <>
      <p>
        Select every current school-authorized function. These tags add only their protected workflow
        authority and do not change the plantilla position.
      </p>
      <div className="governance-choices">
        {loaded.functions.map(({ key, name, source }) => (
          <Checkbox
            key={key}
            value={held.has(key)}
            onChange={() =>
              change({
                functions: held.has(key)
                  ? draft.functions.filter((entry) => entry.key !== key)
                  : [...draft.functions, { key, name: key === 'other' ? draft.otherTitle : name }],
              })
            }
            label={
              <>
                {name} <small>{[source, periodText(held.get(key))].filter(Boolean).join(' · ')}</small>
              </>
            }
          />
        ))}
      </div>
      <div className="form-grid">
        {held.has('other') && (
          <TextField
            label="Other designation title"
            className="form-grid__wide"
            required
            maxLength={150}
            placeholder="Exact title in the local designation order"
            hint={titleHint(draft.otherTitle)}
            value={draft.otherTitle}
            onChange={(otherTitle) => change({ otherTitle })}
          />
        )}
        <TextField
          label="Authority starts"
          name="effective_start"
          type="date"
          hint="Leave blank when authority starts immediately."
          value={draft.start}
          onChange={(start) => change({ start })}
        />
        <TextField
          label="Authority ends"
          name="effective_end"
          type="date"
          min={draft.start || undefined}
          hint="Leave blank for no scheduled expiry."
          value={draft.end}
          onChange={(end) => change({ end })}
        />
      </div>
      {note && <Notice>{note}</Notice>}
      <Notice title="Morvad basis for the catalog">
        Auxiliary functions are not plantilla positions. Open a cited source to review it inside Nimbra.
      </Notice>
      {[...sources].map(([url, source]) => (
        <PreviewLink key={url} href={url} documentTitle={source}>
          {source}
        </PreviewLink>
      ))}
    </>
  );
}

/** Rows that can be added, changed and removed; `what` names one of them. */
function AssignmentRows<Row>({
  what,
  rows,
  empty,
  onChange,
  children,
}: {
  /**
   * Used in the button texts, as in "Add committee" and "Remove committee".
   */
  what: string;
  rows: readonly Row[];
  /**
   * The same value is appended at each press of Add, so a row must be replaced and never changed
   * in place; otherwise all rows added from it would change together.
   */
  empty: Row;
  /**
   * Receives the whole new list and not just the difference: removing the second of A, B, C passes
   * A, C.
   */
  onChange: (rows: Row[]) => void;
  /**
   * The replacement takes the place of the entire row, so a caller that edits one field must carry
   * the others over.
   */
  children: (row: Row, replace: (row: Row) => void) => ReactNode;
}) {
  // As the key is the place, removing the first row gives its key to the second. State kept inside
  // a child would stay with the place, so what a row shows must come from its value.
  return (
    <div>
      {rows.map((row, index) => (
        // Rows have no identity but their place.
        // biome-ignore lint/suspicious/noArrayIndexKey: see above
        <div className="governance-row" key={index}>
          {children(row, (next) => onChange(rows.map((other, at) => (at === index ? next : other))))}
          <IconButton
            icon={Trash2}
            label={`Remove ${what}`}
            onClick={() => onChange(rows.filter((_, at) => at !== index))}
          />
        </div>
      ))}
      <Button size="sm" icon={Plus} onClick={() => onChange([...rows, empty])}>
        Add {what}
      </Button>
    </div>
  );
}

/** The choices of a catalogue, and what is held though the catalogue no longer lists it. */
function NameSelect({
  label,
  names,
  value,
  onChange,
}: {
  /**
   * Serves as the accessible name and as the text of the blank choice.
   */
  label: string;
  names: readonly string[];
  /**
   * An empty string selects the blank choice, which is how a newly added row starts.
   */
  value: string;
  onChange: (value: string) => void;
}) {
  // The set keeps a held name from appearing twice, and the filter drops the empty one, which
  // already has its own option. With names A and B, a held C gives A, B, C, while a held A or a
  // blank gives A, B. These options carry no value attribute, so their text is what onChange
  // receives.
  return (
    <Select aria-label={label} value={value} onChange={({ target }) => onChange(target.value)}>
      <option value="">{label}</option>
      {[...new Set([...names, value])].filter(Boolean).map((name) => (
        <option key={name}>{name}</option>
      ))}
    </Select>
  );
}

/**
 * A row here is just the name, so replace can serve directly as the handler of the select. A row
 * added but not yet chosen stays in the draft as an empty string.
 */
function CoordinatorshipTab({ loaded, draft, change }: TabProps) {
  return (
    <>
      <p>Add one or more grade-level or program coordinatorships. Leave empty when none.</p>
      <AssignmentRows
        what="coordinatorship"
        rows={draft.coordinatorships}
        empty=""
        onChange={(coordinatorships) => change({ coordinatorships })}
      >
        {(name, replace) => (
          <NameSelect
            label="Select coordinatorship"
            names={loaded.catalogs.coordinatorships.map((item) => item.name)}
            value={name}
            onChange={replace}
          />
        )}
      </AssignmentRows>
    </>
  );
}

/**
 * A row pairs a committee with a role. Each select spreads the row before setting its own half, so
 * choosing a role keeps the committee and the other way round. The roles come from a fixed list,
 * the committees from the loaded catalogue.
 */
function CommitteesTab({ loaded, draft, change }: TabProps) {
  return (
    <>
      <p>Add committee assignments and the teacher’s role. Leave empty when none.</p>
      <AssignmentRows
        what="committee"
        rows={draft.committees}
        empty={{ name: '', role: '' }}
        onChange={(committees) => change({ committees })}
      >
        {(row, replace) => (
          <>
            <NameSelect
              label="Select committee"
              names={loaded.catalogs.committees.map((item) => item.name)}
              value={row.name}
              onChange={(name) => replace({ ...row, name })}
            />
            <NameSelect
              label="Select role"
              names={committeeRoles}
              value={row.role}
              onChange={(role) => replace({ ...row, role })}
            />
          </>
        )}
      </AssignmentRows>
    </>
  );
}

/**
 * Ticks follow the draft, while the small text under a name follows the loaded sources, so ticking
 * an area does not alter that text. Any press also sets areasTouched, and it stays set when the
 * same area is ticked and unticked again.
 */
function SubjectsTab({ loaded, draft, change }: TabProps) {
  // The catalogue decides which areas are listed; areas only adds the sources of those that have
  // any.
  const { catalog, areas } = loaded.subjectAreas;
  return (
    <>
      <h3>Subject-area alignment</h3>
      <p>
        Tags here are recorded as assigned by school leadership. Class-program subjects and the teacher
        profile remain visible as automatic sources.
      </p>
      <div className="governance-choices">
        {catalog.map(({ key, name }) => {
          const held = draft.areas.includes(key);
          // An area with no entry, or with an empty list of sources, reads "Not currently
          // aligned". Underscores are shown as spaces, so class_program would read "class
          // program".
          const sources = areas.find((area) => area.key === key)?.sources ?? [];
          return (
            <Checkbox
              key={key}
              value={held}
              onChange={() =>
                change({
                  areasTouched: true,
                  areas: held ? draft.areas.filter((other) => other !== key) : [...draft.areas, key],
                })
              }
              label={
                <>
                  {name}{' '}
                  <small>
                    {sources.map((source) => source.replaceAll('_', ' ')).join(' · ') ||
                      'Not currently aligned'}
                  </small>
                </>
              }
            />
          );
        })}
      </div>
    </>
  );
}

/**
 * The date and note are shown only for a teacher who is leaving, and the date is then required.
 * Going back to Active hides both fields but changes only the status, so what was typed remains in
 * the draft. The warning waits for a date because its text is made from it.
 */
function EmploymentTab({ draft, change }: TabProps) {
  return (
    <>
      <h3>Teacher employment status</h3>
      <p>
        Resigned and retired teachers leave active assignment pools while historical records remain intact.
      </p>
      <div className="form-grid">
        <ChoiceField
          label="Status"
          choices={[
            { value: 'active', label: 'Active' },
            { value: 'resigned', label: 'Resigned' },
            { value: 'retired', label: 'Retired' },
          ]}
          value={draft.status}
          onChange={(status) => change({ status })}
        />
        {draft.status !== 'active' && (
          <>
            <TextField
              label="Effective date"
              name="employment_status_date"
              type="date"
              required
              value={draft.statusDate}
              onChange={(statusDate) => change({ statusDate })}
            />
            <TextAreaField
              label="Administrative note"
              name="employment_status_reason"
              className="form-grid__wide"
              rows={3}
              placeholder="Optional separation, retirement, or records note"
              value={draft.statusNote}
              onChange={(statusNote) => change({ statusNote })}
            />
            {draft.statusDate && (
              <div className="form-grid__wide">
                <Notice tone="warning">{leavingText(draft.statusDate)}</Notice>
              </div>
            )}
          </>
        )}
      </div>
    </>
  );
}

/**
 * The order is that of the list, and each key must be unique to tell the tabs apart. The const
 * assertion keeps the keys as literal types, on which the type below depends.
 */
export const governanceTabs = [
  { key: 'functions', label: 'Positions', Content: FunctionsTab },
  { key: 'coordinatorship', label: 'Coordinatorship', Content: CoordinatorshipTab },
  { key: 'committees', label: 'Committees', Content: CommitteesTab },
  { key: 'subjects', label: 'Subject areas', Content: SubjectsTab },
  { key: 'employment', label: 'Employment', Content: EmploymentTab },
] as const;

/**
 * Derived from the list, so a tab added there is accepted here without a second edit.
 */
export type GovernanceTab = (typeof governanceTabs)[number]['key'];
