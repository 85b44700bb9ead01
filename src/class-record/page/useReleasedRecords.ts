/*
 * Reads the released class records of one term and hands them out while they are still arriving.
 * onePerSubject and termOf reduce the loads to keys; readReleased takes the keys and reports
 * partial copies through a callback into state. A finished read takes precedence over those
 * partial copies, and usePoll is given the same load with an interval of 15 minutes.
 */
import { useMemo, useState } from 'react';
import { describeRequestError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';
import { classRecordIdentity } from '@/app/offline/snapshotIdentity';
import { useAuth } from '@/app/session/useAuth';
import { useWorkspace } from '@/app/shell/workspace';
import type { TeachingLoad } from '../types';
import { termOf } from './loadFilters';
import type { RecordCopy } from './recordCopy';
import { onePerSubject, readReleased } from './releasedRecords';

const minute = 60_000;

/** The released grades in all subjects of a family's children. */
export function useReleasedRecords(loads: readonly TeachingLoad[], term: number) {
  const { nimbraContext: context } = useWorkspace();
  const actorId = useAuth().user?.id ?? 0;
  const keys = useMemo(
    () =>
      onePerSubject(loads, term).map((load) => {
        const identity = classRecordIdentity(context, load.id, termOf(load));
        return { actorId, identity, load: load.id, term: termOf(load), section: load.section_id };
      }),
    [loads, term, context, actorId],
  );
  // One string stands for all keys, so a keys array rebuilt with the same identities does not
  // count as a change for the load.
  const names = keys.map(({ identity }) => identity).join();
  const [come, setCome] = useState({ names, copies: [] as RecordCopy[] });
  const loaded = useLoad(
    (signal) => readReleased(keys, signal, (copies) => setCome({ names, copies })),
    [actorId, names],
    { fallback: 'The grades could not be loaded.', isLasting: true },
  );
  usePoll(loaded, { every: 15 * minute });

  const { data, loading, error, reload } = loaded;
  // Partial copies count only while their names match the current ones; those of another term or
  // set of children give an empty list instead.
  const copies = data?.copies ?? (come.names === names ? come.copies : []);
  return {
    records: copies.map(({ record }) => record).filter(({ viewer_mode }) => viewer_mode === 'released'),
    loading,
    /** Nothing more comes to the end of them. */
    isWhole: data !== null || !loading,
    /** Why nothing, or not all of it, is here. */
    error: data?.failure ? describeRequestError(data.failure) : error,
    reload,
  };
}
