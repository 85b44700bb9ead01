import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import { describeRequestError } from '@/app/http/reply';
import { getLearnerRecord } from '../api';
import { sectionFamilyKey } from '../recordRules';
import type { DirectoryRecords, DirectoryType, Section } from '../records';
import { sectionRows } from './sectionFamilies';
import type { Directory } from './useDirectory';
import type { RecordActions } from './useRecordActions';

/** Links can ask for a dialog; once it is open, the address no longer does. */
export function useAddressRequests<Type extends DirectoryType>(
  { list, records }: Directory<Type>,
  actions: RecordActions<Type>,
  say: (text: string) => void,
): void {
  const [params, setParams] = useSearchParams();
  const asked = ['edit', 'section', 'manage'].find((name) => params.get(name)) ?? '';
  const value = params.get(asked) ?? '';
  const isLoaded = list.data !== null && !list.loading;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a request is answered once; a section that isn't listed waits for the next list
  useEffect(() => {
    if (!isLoaded || !asked) return;
    const done = () =>
      setParams(
        (was) => {
          was.delete(asked);
          return was;
        },
        { replace: true },
      );
    if (asked === 'manage') {
      if (value === 'officers') actions.show({ dialog: 'officers' });
      return done();
    }
    if (asked === 'section') {
      const all = records as Section[];
      // As the list would open it: a section stands for its subsections too.
      const record = sectionRows(all, new Set(all.map(sectionFamilyKey))).find(
        ({ id, isVirtual }) => !isVirtual && String(id) === value,
      );
      if (!record) return;
      actions.show({ dialog: 'details', record: record as unknown as DirectoryRecords[Type] });
      return done();
    }
    const controller = new AbortController();
    getLearnerRecord(Number(value), controller.signal).then(
      (learner) => {
        if (learner.can_edit) {
          actions.show({ dialog: 'form', record: learner as unknown as Partial<DirectoryRecords[Type]> });
        } else say('You can edit only learners in your authorized advisory section.');
        done();
      },
      (failure) => {
        if (!controller.signal.aborted) say(describeRequestError(failure));
      },
    );
    return () => controller.abort();
  }, [list.data, isLoaded, asked, value]);
}
