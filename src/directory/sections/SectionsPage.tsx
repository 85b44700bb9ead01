/*
 * Lists the sections as cards or a table, with subsections folded under one row per family, and
 * opens their details or the officers dialog. useRecordList supplies the records, filters and
 * dialogs, and sectionRows makes rows of the records twice: with every family unfolded, for
 * looking a section up, and as they are to be shown. Opening a row toggles a family or shows the
 * details of a single section; links in the address use the same dialogs.
 */
import { ChevronDown, ChevronRight, Grid2x2, Info, Users } from 'lucide-react';
import { useRef, useState } from 'react';
import { usePrinting } from '@/app/export/usePrinting';
import { useAskedFor } from '@/app/http/useAskedFor';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { RelatedRecordsLinks } from '@/app/search/RelatedRecordsLinks';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { Pictogram } from '@/app/ui/Pictogram';
import { programColors } from '@/scheduling/programColors';
import { sectionFamilyKey } from '../recordRules';
import type { Section } from '../records';
import { chartOf, summaryFigures } from '../records/figures';
import { gradeField } from '../records/filterFields';
import { HealthSummaryLink } from '../records/HealthSummaryLink';
import { RecordsPage } from '../records/RecordsPage';
import { adviserOf, recordIcon } from '../records/recordFacts';
import type { ListDialog } from '../records/useRecordDialogs';
import { type ListOf, useRecordList } from '../records/useRecordList';
import { SectionLabel } from '../SectionLabel';
import { alone, type SectionRow, sectionRows } from './sectionFamilies';
import { gradeFigures } from './sectionFigures';

/**
 * Loaded when first needed, so the list itself doesn't wait for the code of its dialogs.
 */
const SectionDetails = lazyScreen(() => import('./SectionDetails').then((file) => file.SectionDetails));
const SectionOfficers = lazyScreen(() => import('./SectionOfficers').then((file) => file.SectionOfficers));

const noFilters = { search: '', grade: '' };
/**
 * The callbacks below get plain records as well as rows, so what a row adds may be absent.
 */
type AnySection = Section & Partial<SectionRow>;
const sections: ListOf<Section, typeof noFilters> = {
  // SectionFace takes these texts by position: name, grade, adviser, room. A missing one has to
  // stay in its place as an empty text.
  textsOf: (section: AnySection) => [
    section.section_name,
    section.grade_name ?? '',
    // Each of its subsections has its own.
    section.isVirtual ? '' : adviserOf(section),
    (!section.isVirtual && section.room_name) || '',
  ],
  // A row's total may include its subsections, so the member with the row's own id is looked up
  // first. A plain record has no members and gives its own total.
  removal({ id, section_name, total_count, members }: AnySection) {
    // It may stand for its subsections, which stay.
    const own = members?.find((member) => member.id === id)?.total_count ?? total_count;
    const text = `Delete ${section_name} from the active sections directory? Connected historical records will be preserved, but the section can’t be brought back.`;
    // With 0 or no known count this is falsy, and the question ends without the sentence about
    // learners.
    const left = own && `${counted(own, 'learner')} will be without a section until added to another.`;
    return { text: left ? `${text} ${left}` : text, confirmLabel: 'Delete', seen: { total_count: own } };
  },
  noFilters,
  fields: { grade: gradeField },
  query: ({ search, grade }) => ({ search, grade_level: grade }),
};

/** The school's sections, those of Senior High School with their subsections folded away. */
export function SectionsPage() {
  const { access } = useWorkspace();
  const list = useRecordList('sections', sections);
  const { canManage, options, records, summary, dialogs } = list;
  // Holds family keys, not section ids; every family starts folded.
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  // Printing swaps in this set for a while instead of changing the expanded one, so the reader's
  // own folding is back afterwards.
  const everySection = new Set(records.map(sectionFamilyKey));
  // Nobody can unfold a section on paper.
  const unfolded = usePrinting() ? everySection : expanded;
  const isExpanded = (section: SectionRow) => unfolded.has(sectionFamilyKey(section));
  // Renewed on each render, so a dialog opened earlier finds the current row instead of the one it
  // was opened with. All families are unfolded in it, so that folded subsections can be found as
  // well.
  const listed = useRef<SectionRow[]>([]);
  listed.current = sectionRows(records, everySection);
  const detailsOf =
    (opened: SectionRow): ListDialog<Section> =>
    ({ onSaved }, now) => {
      // Whoever changes its class list reads the new figures.
      const isOpened = ({ id, hasSubsections }: SectionRow) =>
        id === opened.id && hasSubsections === opened.hasSubsections;
      // The id alone isn't enough, as a section can appear both as the row of its family and as a
      // part of it; hasSubsections tells the two apart. If the row has dropped out of the list,
      // say by a new filter, the one first opened stays in use.
      const section = listed.current.find(isOpened) ?? opened;
      return <SectionDetails {...{ section, canManage, options }} dialogs={now} onChanged={onSaved} />;
    };
  const keepsOfficers = access.canManageGovernance || access.canManageSectionEnrollment;
  const showOfficers = () => dialogs.show((on) => <SectionOfficers options={options} {...on} />);

  // Virtual rows are passed over, since the link means a section with a record of its own. The
  // result says whether one was found.
  function openLinked(id: string) {
    // As the list would open it: a section stands for its subsections too.
    const section = listed.current.find((row) => !row.isVirtual && String(row.id) === id);
    if (section) dialogs.show(detailsOf(section));
    return section !== undefined;
  }
  useAskedFor('section', list, openLinked);
  // Links of the Data Quality Center have its id by the name of other pages.
  useAskedFor('section_id', list, openLinked);
  // Answers true even if nothing was opened, be it for an unknown value or for a reader who
  // doesn't keep officers.
  useAskedFor('manage', list, (what) => {
    if (what === 'officers' && keepsOfficers) showOfficers();
    return true;
  });

  function open(section: SectionRow) {
    if (!section.hasSubsections) return dialogs.show(detailsOf(section));
    const key = sectionFamilyKey(section);
    // React needs a new set to notice the change, hence the copy. delete tells whether the key was
    // there: an open family is folded by it, and a folded one is added instead.
    const next = new Set(expanded);
    if (!next.delete(key)) next.add(key);
    setExpanded(next);
  }

  // Two views of the same records are passed on: shown has each on its own, rows has them folded
  // into families. The row key joins the id with isSubsection, because a section that heads its
  // family can appear again as a part under the same id.
  return (
    <RecordsPage<SectionRow>
      eyebrow="School directory · Student governance"
      about="Maintain class sections, advisers, rooms, learners, and accountable classroom officers in one workspace."
      list={list}
      shown={records.map(alone)}
      rows={sectionRows(records, unfolded)}
      keyOf={({ id, isSubsection }) => `${id} ${isSubsection}`}
      lead={
        <>
          <HealthSummaryLink grade={list.filters.grade} />
          {keepsOfficers && (
            <Button icon={Users} onClick={showOfficers}>
              Class officers
            </Button>
          )}
        </>
      }
      blank={canManage && {}}
      links={<RelatedRecordsLinks current="sections" />}
      figures={[
        ...summaryFigures(summary, ['Sections', 'Learners', 'Male', 'Female']),
        ...gradeFigures(records),
      ]}
      figuresFillLine
      chart={{ title: 'Sections by grade', data: chartOf(summary.grade_distribution) }}
      card={{
        // Sections of one adviser share a colour.
        colorsOf(section) {
          // Without an adviser's id the name serves as the key, and sections with neither share
          // the colour of 'unassigned'.
          const key = section.adviser_id || adviserOf(section) || 'unassigned';
          const { border, background } = programColors(null, key);
          return { '--section-color': border, '--section-bg': background };
        },
        isPart: ({ isSubsection }) => isSubsection,
        face: (section) => <SectionFace section={section} isExpanded={isExpanded(section)} />,
      }}
      table={{
        nameOf: (section) => <SectionName section={section} isExpanded={isExpanded(section)} />,
      }}
      onOpen={open}
      actionsOf={(section) => [
        {
          icon: Info,
          title: 'Open section details',
          label: `Open ${section.section_name} details`,
          onCard: { title: 'View section details', label: `View details for ${section.section_name}` },
          dialog: detailsOf(section),
        },
        canManage && !section.isVirtual && 'edit',
        canManage && !section.isVirtual && 'delete',
      ]}
    />
  );
}

type NameProps = { section: SectionRow; isExpanded: boolean };

function SectionName({ section, isExpanded }: NameProps) {
  // The arrow shows the present state and is drawn only for a row that has subsections to fold.
  const Mark = isExpanded ? ChevronDown : ChevronRight;
  return (
    <>
      {section.hasSubsections && <Mark size={16} aria-hidden />}
      <SectionLabel
        name={section.section_name}
        className={section.isSubsection ? 'section-label records-page__part' : undefined}
      />
    </>
  );
}

function SectionFace({ section, isExpanded }: NameProps) {
  // Reads the same texts in the order in which textsOf returns them; a virtual row has an empty
  // adviser and room.
  const [name, grade, adviser, room] = sections.textsOf(section);
  const { subIcon } = recordIcon('sections', section);
  // Counts absent from the record read as 0.
  const { total_count = 0, male_count = 0, female_count = 0, members } = section;
  // Hints that ask for a click are kept off paper, but the number of classes is printed: two
  // members read “2 linked SHS classes”, one reads “1 linked SHS class”.
  return (
    <>
      <span aria-hidden>
        <Grid2x2 size={18} /> {subIcon && <Pictogram>{subIcon}</Pictogram>}
      </span>
      <strong>{name}</strong>
      <small>{grade || adviser || 'Shared Nimbra record'}</small>
      <small>
        {total_count} learners · {male_count} Male · {female_count} Female
      </small>
      <small>
        {section.hasSubsections ? (
          <>
            {members.length} linked SHS {members.length === 1 ? 'class' : 'classes'}
            <span data-print="hide"> · Click to {isExpanded ? 'collapse' : 'expand'}</span>
          </>
        ) : (
          room || <span data-print="hide">Open details</span>
        )}
      </small>
    </>
  );
}
