/*
 * Joins the filters in the address, the options of the school and the loaded records into the
 * state of one directory page. Filters become a query, the query loads the list, and the kind
 * arranges the loaded records for display. Sorting isn't part of the query, so a new order needs
 * no request.
 */
import { useState } from 'react';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { useWorkspace } from '@/app/shell/workspace';
import type { SortState } from '@/app/ui/table/DirectorySortHeader';
import { getDirectoryOptions, listRecords } from '../api';
import type { Curriculum, DirectoryOptions, DirectoryRecords, DirectoryType } from '../records';
import { type Filters, noFilters } from './filters';
import type { DirectoryKind } from './kinds';

/**
 * Stands in until the options arrive, so that nothing is offered and no right is granted before
 * then.
 */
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
const offeredBy = <Type extends DirectoryType>(kind: DirectoryKind<Type>, options: DirectoryOptions) =>
  Object.fromEntries(
    kind.filters.map(([name, { choices }]) => [
      name,
      ['', ...choices(options, noFilters).map(({ value }) => value)],
    ]),
  );

/** The records of one kind, as the filters in the address leave them. */
export function useDirectory<Type extends DirectoryType>(
  kind: DirectoryKind<Type>,
  curriculum: Curriculum | undefined,
  active: boolean,
) {
  const { nimbraContext, access } = useWorkspace();
  // Part of the keys of both loads, so another school or school year loads the options and the
  // records anew.
  const scope = [nimbraContext.school?.id, nimbraContext.school_year?.id].join(':');
  const { data: found } = useLoad(getDirectoryOptions, [scope], {
    enabled: active,
    keepAs: 'directory options',
  });
  const options = found ?? noOptions;
  // The empty choice is added to the offered values, so an unset filter is valid. Until the
  // options are found no limits are passed, rather than lists that would lack the real choices.
  const address = useAddressFilters<Filters>(noFilters, found ? offeredBy(kind, found) : {});
  const { filters } = address;
  const [sort, setSort] = useState<SortState>({ key: 0, direction: 'asc' });

  // As text the query is compared by content, though kind.query may build a new object on each
  // render. An undefined curriculum drops out of the JSON.
  const query = useSettled(JSON.stringify({ ...kind.query(filters), curriculum: curriculum?.toLowerCase() }));
  const list = useLoad(
    (signal) => listRecords(kind.type, JSON.parse(query), signal),
    [kind.type, scope, query],
    { enabled: active, keepAs: 'directory' },
  );
  const records: DirectoryRecords[Type][] = list.data?.data ?? [];
  // Subjects have a right of their own; the other types share one.
  const managesKind = kind.type === 'subjects' ? options.can_manage_subjects : options.can_manage_records;

  return {
    ...address,
    sort,
    // The same column again turns ascending into descending and back, while another column starts
    // ascending. As column 0 is sorted at first, choosing it first gives descending. The page
    // returns to 1 because its rows change with the order.
    sortBy(key: number) {
      setSort({ key, direction: sort.key === key && sort.direction === 'asc' ? 'desc' : 'asc' });
      address.setPage(1);
    },
    options,
    list,
    records,
    shown: kind.arrange(records, filters, sort),
    summary: list.data?.summary ?? {},
    canManage: managesKind || access.canManageRecords,
    canCreate: list.data?.can_create === true,
    canSeeConditions: list.data?.can_demographics === true,
    editableSections: list.data?.editable_sections ?? [],
  };
}

export type Directory<Type extends DirectoryType> = ReturnType<typeof useDirectory<Type>>;
