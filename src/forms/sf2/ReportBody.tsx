/*
 * Puts the parts of one report together and keeps what is opened from it in a single state. The
 * list and the sheets receive the setter as `open`, and Sf2Dialogs reads the same state and
 * changes or clears it. Without data, or after an error, a panel takes the report's place.
 */
import { useEffect, useRef, useState } from 'react';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { LearnerList } from './LearnerList';
import { AccessScope, ReportNotices } from './ReportNotices';
import { ReportPanel } from './ReportPanel';
import { termsInMonth } from './reportChoice';
import { SchoolYear } from './SchoolYear';
import { Sf2Dialogs } from './Sf2Dialogs';
import { Sf2Sheets } from './Sf2Sheets';
import { Sf4Contribution } from './Sf4Contribution';
import type { Opened } from './sheetActions';
import type { Sf2Page } from './useSf2Report';

/** The report of one section and month, with what is opened from it. */
export function ReportBody({ page }: { page: Sf2Page }) {
  const { options, choice, report, refreshes, student } = page;
  const [opened, setOpened] = useState<Opened | null>(null);
  const isPhone = useMediaQuery('phone');

  // A link may name a learner, whose details open with the report.
  const isLinkFollowed = useRef(false);
  const { data } = report;
  // The ref lets a link work once: when a reload brings new data, a dialog the user has closed
  // doesn't open again. The effect waits for a report with students, then counts the link as
  // followed even if the learner isn't among them.
  useEffect(() => {
    if (isLinkFollowed.current || !student || !data?.students.length) return;
    isLinkFollowed.current = true;
    const learner = data.students.find(({ id }) => Number(id) === student);
    if (learner) setOpened({ what: 'learner', learner });
  }, [student, data]);

  const terms = termsInMonth(options.data?.terms ?? [], choice?.month ?? '').map(({ id }) => id);
  // Comparing with true makes the flag false while there is no data.
  const actions = { open: setOpened, canManageRemarks: data?.can_manage_remarks === true };
  return (
    <>
      {data && !report.error ? (
        <>
          <AccessScope scope={options.data?.sf2_scope} report={data} />
          <ReportNotices report={data} cachedAt={report.cachedAt} termCount={terms.length} />
          {isPhone && <LearnerList report={data} {...actions} />}
          <Sf2Sheets report={data} terms={terms} isPicture={isPhone} {...actions} />
          <Sf4Contribution report={data} />
          <SchoolYear report={data} section={choice?.section ?? 0} refreshes={refreshes} />
        </>
      ) : (
        <ReportPanel page={page} />
      )}
      <Sf2Dialogs page={page} opened={opened} setOpened={setOpened} />
    </>
  );
}
