import type { ComponentProps } from 'react';
import type { Loaded } from '@/app/http/useLoad';
import { StatePanel } from '@/app/ui/StatePanel';
import { RecordTable } from '@/app/ui/table/RecordTable';
import { forPaper, type ListPage, type PagedList } from './listPage';
import './PagedTable.css';

type Props<Row> = Omit<ComponentProps<typeof RecordTable<Row>>, 'rows' | 'total' | 'page' | 'load'> & {
  /** From `usePagedList`; from `useLoad`, the paper has only the page on the screen. */
  list: Pick<Loaded<ListPage<Row>>, 'data' | 'error' | 'loading' | 'isUnasked' | 'reload'> & {
    load?: PagedList<Row>;
  };
  /** What stands in its place until it has come. */
  loading: string;
};

/** A `RecordTable` of a list that the server pages, or why there is none. */
export function PagedTable<Row>({ list, loading, ...table }: Props<Row>) {
  if (list.error) {
    return (
      <StatePanel type="error" compact message={list.error} onRetry={list.reload} retrying={list.loading} />
    );
  }
  if (!list.data) return <StatePanel compact title={loading} />;
  const { items, pagination } = list.data;
  const { load } = list;
  const className = `paged-table ${table.className ?? ''}`.trim();
  return (
    <RecordTable<Row>
      {...table}
      className={className}
      rows={items}
      total={pagination.total}
      reading={list}
      load={load && forPaper(load)}
      page={pagination.current_page}
    />
  );
}
