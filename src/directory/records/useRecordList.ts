import { useState } from 'react';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { useWorkspace } from '@/app/shell/workspace';
import { searchAfter } from '@/app/textSearch';
import type { SortState } from '@/app/ui/table/DirectorySortHeader';
import { getDirectoryOptions, listRecords } from '../api';
import { directoryEntityFields } from '../entityFields';
import type { DirectoryOptions, DirectoryRecords, DirectoryType } from '../records';
import type { FilterField, Filters } from './filterFields';
import { type RecordRemoval, useRecordDialogs } from './useRecordDialogs';

/** Name, reference, assignment and details of a record. */
export type RecordTexts = [name: string, reference: string, assignment: string, details: string];

/** What a list has of its own. */
export type ListOf<Row, F extends Filters> = Pick<RecordRemoval<Row>, 'removal'> & {
  textsOf(record: Row): RecordTexts;
  /** All that the address keeps; an empty text filters nothing. */
  noFilters: F;
  /** Those with choices, in their order. */
  fields: { [Name in keyof F]?: FilterField };
  /** Those that are on or off. */
  ticks?: readonly (readonly [name: keyof F, label: string])[];
  /** What the server is asked for. */
  query(filters: F): Record<string, string | boolean | undefined>;
  managers?: 'can_manage_records' | 'can_manage_subjects';
};

const noOptions: DirectoryOptions = {
  grade_levels: [],
  tracks: [],
  strands: [],
  specializations: [],
  sshs_specializations: [],
  sections: [],
  can_manage_records: false,
  can_manage_subjects: false,
};

/** What a link names but this user isn't offered, such as the section of another year, filters nothing. */
const offeredBy = (fields: Record<string, FilterField | undefined>, options: DirectoryOptions) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, field]) => [
      name,
      ['', ...(field?.choices(options, {}) ?? []).map(({ value }) => value)],
    ]),
  );

/** The school's records of one kind, as the filters in the address leave them, and the dialogs over them. */
export function useRecordList<Type extends DirectoryType, F extends Filters>(
  type: Type,
  kind: ListOf<DirectoryRecords[Type], F>,
  active = true,
) {
  const { nimbraContext, access } = useWorkspace();
  const scope = [nimbraContext.school?.id, nimbraContext.school_year?.id].join(':');
  const { data: found } = useLoad(getDirectoryOptions, [scope], {
    enabled: active,
    keepAs: 'directory options',
  });
  const options = found ?? noOptions;
  const choices = (found ? offeredBy(kind.fields, found) : {}) as { [Name in keyof F]?: string[] };
  const address = useAddressFilters(kind.noFilters, choices);
  const [sort, setSort] = useState<SortState>({ key: 0, direction: 'asc' });

  const query = useSettled(JSON.stringify(kind.query(address.filters)));
  const list = useLoad((signal) => listRecords(type, JSON.parse(query), signal), [type, scope, query], {
    enabled: active,
    keepAs: 'directory',
  });
  const records = list.data?.data ?? [];

  async function reloadAfter(record: { id?: number }, written: object) {
    const { search } = address.filters;
    const corrected = { ...record, ...written } as DirectoryRecords[Type];
    const next = searchAfter(search, records, corrected, kind.textsOf);
    if (next === search) await list.reload();
    else address.set({ search: next } as Partial<F>);
  }

  const dialogs = useRecordDialogs<DirectoryRecords[Type]>(type, {
    nameOf: (record) => kind.textsOf(record)[0],
    removal: kind.removal,
    reload: list.reload,
    reloadAfter,
  });

  return {
    ...address,
    ...list,
    ...directoryEntityFields[type],
    type,
    kind,
    records,
    reloadAfter,
    summary: list.data?.summary ?? {},
    options,
    sort,
    sortBy(key: number) {
      setSort({ key, direction: sort.key === key && sort.direction === 'asc' ? 'desc' : 'asc' });
      address.setPage(1);
    },
    canManage: options[kind.managers ?? 'can_manage_records'] || access.canManageRecords,
    dialogs,
  };
}

/** For the pieces that serve lists of any kind. */
// biome-ignore lint/suspicious/noExplicitAny: their rows are the page's
export type AnyRecordList = ReturnType<typeof useRecordList<any, any>>;
