import { useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import { toList } from '@/app/access/roles';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { copyIdentity } from '@/app/offline/snapshotIdentity';
import { useAuth } from '@/app/session/useAuth';
import { useWorkspace } from '@/app/shell/workspace';
import { useStrayLink } from '@/directory/useStrayLink';
import { onAttendanceChanged } from '../attendanceChanged';
import { addressOf, changeChoice, chooseReport, type ReportChoice } from './reportChoice';
import { readOptions, readReport } from './reportCopies';

const noAddress = { section_id: '', month: '', term: '', cumulative: '', student: '' };

/** The report that the address names, with what else can be chosen. */
export function useSf2Report() {
  const { nimbraContext: context, access } = useWorkspace();
  const actorId = Number(useAuth().user?.id ?? 0);
  const scope = copyIdentity(context);
  const reader = { actorId, context };
  const options = useLoad(() => readOptions(reader), [actorId, scope], {
    keepAs: 'SF2 options',
    isLasting: true,
  });
  const { filters: address, set } = useAddressFilters(noAddress);

  const choice =
    options.data &&
    chooseReport(address, options.data, toList(context.tavrel?.advisory_section_ids).map(Number));
  const { section = 0, month = '', term = '', cumulative = false } = choice ?? {};
  const report = useLoad(
    (signal) => readReport(reader, { section, month, term, cumulative }, options.data?.terms ?? [], signal),
    [actorId, scope, section, month, term, cumulative],
    { enabled: section > 0, keepAs: 'SF2' },
  );
  const { reload } = report;

  useEffect(() => {
    if (section) return onAttendanceChanged(() => void reload());
  }, [section, reload]);

  const linked = useSearchParams()[0].get('section_id') ?? '';
  const named = Number(linked);
  const isStray = useStrayLink({
    isListed: !named || options.data?.sections.some(({ id }) => id === named) === true,
    shown: section,
    isSettled: !options.outdated && linked === address.section_id,
  });

  // A link may leave out what the page has chosen by itself. The classes of the last visit may lack the one that it names.
  const complete = section ? addressOf({ section, month, term, cumulative }) : null;
  const isComplete =
    !complete ||
    Object.entries(complete).every(([name, value]) => address[name as keyof typeof complete] === value);
  useEffect(() => {
    if (complete && !isComplete && !options.outdated) set(complete);
  });

  const [refreshes, setRefreshes] = useState(0);
  const { error: optionsError, reload: reloadOptions } = options;
  return {
    scope,
    actorId,
    options,
    choice,
    /** A link has named a class that the user doesn't have; this one is shown in its place. */
    isStray,
    choose: (change: Partial<ReportChoice>) => {
      if (choice) set(addressOf(changeChoice(choice, change)));
    },
    /** Reads again what is shown, or what has failed. */
    refresh: () => {
      setRefreshes((count) => count + 1);
      if (optionsError) void reloadOptions();
      else if (section) void reload();
    },
    /** How often the user has asked for that: what belongs to the report follows. */
    refreshes,
    /** The learner with whose details the page opens. */
    student: Number(address.student),
    report: { ...report, data: report.data?.data ?? null, cachedAt: report.data?.cachedAt },
    isSelf:
      access.isStudent || options.data?.viewer_mode === 'self' || report.data?.data.viewer_mode === 'self',
  };
}

export type Sf2Page = ReturnType<typeof useSf2Report>;
