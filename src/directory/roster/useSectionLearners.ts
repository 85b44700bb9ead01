import { useRef, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { useSettled } from '@/app/http/useSettled';
import { getClassList } from '../api';
import type { Learner } from '../records';
import type { SectionLearnerRegistry } from '../rosterRecords';

/** A section's class list and whom it could take in, with one write at a time and how the last one ended. */
export function useSectionLearners(sectionId: number, onSaved: () => void) {
  const [search, setSearch] = useState('');
  const [chosen, setChosen] = useState<Learner[]>([]);
  const asked = useSettled(search.trim());
  const registry = useLoad((signal) => getClassList(sectionId, asked, signal), [sectionId, asked]);
  // The class list stays in sight while the search looks for others.
  const known = useRef<SectionLearnerRegistry | null>(null);
  if (registry.data) known.current = registry.data;
  const operation = useOperation();
  const [firstDay, setFirstDay] = useState('');

  return {
    search,
    setSearch,
    /** Whom to add, wherever the search has gone since. */
    chosen,
    setChosen,
    /** They come today, unless the school has asked for another day. */
    firstDay,
    setFirstDay,
    asksForDay: firstDay !== '' || operation.outcome?.refused?.enrollment_date !== undefined,
    registry,
    section: known.current?.section,
    roster: known.current?.roster ?? [],
    busy: operation.busy,
    outcome: operation.outcome,
    clear: operation.clear,
    async change(key: string, write: () => Promise<string | undefined>): Promise<boolean> {
      const isDone = await operation.run(key, write);
      if (isDone) {
        setFirstDay('');
        void registry.reload();
        onSaved();
      } else {
        // Someone else has changed the list, or it was done and the reply was lost.
        getClassList(sectionId, asked).then(registry.setData, () => undefined);
      }
      return isDone;
    },
  };
}

export type SectionLearners = ReturnType<typeof useSectionLearners>;
