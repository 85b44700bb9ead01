import { useRef, useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { decidedAtOnce } from '@/app/http/lostAnswers';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLastReply } from '@/app/http/useLastReply';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { useWorkspace } from '@/app/shell/workspace';
import { counted } from '@/app/ui/counted';
import { useUnsavedWork } from '@/app/ui/useUnsavedWork';
import { getHealthServices, saveServiceRecords } from '../api';
import { useHealthScope } from '../useHealthScope';
import {
  type Changes,
  inWords,
  listName,
  noChanges,
  notOnRecord,
  recordsOf,
  type ServiceStudent,
  stillListed,
} from './serviceEntries';

/** One class and one service: what is on record, and what has been entered since. */
export function useServiceList() {
  const { access, nimbraContext } = useWorkspace();
  const scope = useHealthScope();
  const { filters, set, page, setPage } = useAddressFilters({ section: '', service: '', q: '' });
  const { section, service } = filters;
  const list = useLoad(
    (signal) => getHealthServices({ section_id: section, category_id: service }, { scope, signal }),
    [scope.school_id, scope.school_year_id, section, service],
    { fallback: 'Health services could not be loaded.', keepAs: 'health services' },
  );
  // By list: Back leads from one to another.
  const [entered, setEntered] = useState<Record<string, Changes>>({});
  const shownList = list.data ? listName(list.data) : '';
  const changes = entered[shownList] ?? noChanges;
  const setChanges = (change: (now: Changes) => Changes) =>
    setEntered((all) => ({ ...all, [shownList]: change(all[shownList] ?? noChanges) }));
  /** What was entered for those who have left the class since. It can be entered anew in their next one. */
  const [dropped, setDropped] = useState<string[]>([]);
  const names = useRef(new Map<number, string>());
  for (const { id, name } of list.data?.students ?? []) names.current.set(id, name);
  const unsaved = list.data ? notOnRecord(changes, list.data.students) : changes;
  const listed = list.data ? stillListed(unsaved, list.data.students) : unsaved;
  if (listed.size < changes.size) {
    const left = [...unsaved].filter(([id]) => !listed.has(id));
    setChanges(() => listed);
    setDropped((all) => [
      ...all,
      ...left.map(([id, entry]) => `${names.current.get(id)}: ${inWords(entry)}`),
    ]);
  }
  const { mayLeave, leaveQuestion } = useUnsavedWork(Object.values(entered).some(({ size }) => size > 0));
  const saving = useOperation();

  async function choose(chosen: { section?: string; service?: string }) {
    if (!(await mayLeave())) return;
    setEntered({});
    saving.clear();
    set(chosen);
  }

  /** `others` get their first entry with what was entered. */
  async function save(others: readonly ServiceStudent[] = []) {
    const shown = list.data;
    if (!shown) return;
    const records = recordsOf(changes, others);
    const isSaved = await saving.run(
      'save',
      async () => {
        const { students, selected_section_id, selected_category_id } = shown;
        const of = { section_id: selected_section_id ?? 0, category_id: selected_category_id ?? 0 };
        await decidedAtOnce(saveServiceRecords({ ...of, service_date: manilaDate(), records }, students));
        return `Saved for ${counted(records.length, 'learner')}.`;
      },
      'Health-service records could not be saved.',
    );
    // What was entered while the request was under way stays.
    if (isSaved) setChanges((now) => new Map([...now].filter(([id, entry]) => changes.get(id) !== entry)));
    // After a refusal too: a colleague may have been faster.
    void list.reload();
  }

  // What there is to choose from stays while another list is on its way.
  const choices = useLastReply(list);
  const chosen = <Item extends { id: number }>(
    items: Item[] = [],
    asked: string,
    otherwise?: number | null,
  ) => items.find(({ id }) => id === Number(asked)) ?? items.find(({ id }) => id === otherwise);

  return {
    access,
    year: nimbraContext.school_year?.label,
    list,
    choices,
    section: chosen(choices?.sections, section, choices?.selected_section_id),
    category: chosen(choices?.categories, service, choices?.selected_category_id),
    search: filters.q,
    setSearch: (q: string) => set({ q }),
    choose,
    page,
    setPage,
    entered,
    changes,
    setChanges,
    dropped,
    save,
    saving,
    leaveQuestion,
  };
}
