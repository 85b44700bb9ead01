/*
 * Shows the loaded exam list in one of four states: failed, loading, empty or filled. The order of
 * the checks matters: an error wins even over data that is present, and missing data without an
 * error reads as loading, so ExamList only gets a list with entries. Filters and page number live
 * in the catalogue, while the caller supplies the text for an empty list and each row's action.
 */
import type { ReactNode } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { StatePanel } from '@/app/ui/StatePanel';
import type { ExamListEntry } from '../records';
import { ExamList } from './ExamList';
import type { ExamCatalogue } from './useExamCatalogue';

type Props = {
  catalogue: ExamCatalogue;
  empty: { title: string; message: string; children?: ReactNode };
  action: (exam: ExamListEntry) => ReactNode;
};

export function CataloguePanel({ catalogue, empty, action }: Props) {
  const { exams, isFiltered, clearFilters, page, setPage } = catalogue;
  const { data } = exams;
  return (
    <Card
      eyebrow="Exam catalogue"
      title={data ? `Examinations · ${data.length}` : 'Examinations'}
      actions={
        isFiltered && (
          <Button size="sm" onClick={clearFilters}>
            Clear filters
          </Button>
        )
      }
    >
      {exams.error ? (
        <StatePanel type="error" message={exams.error} onRetry={exams.reload} />
      ) : !data ? (
        <StatePanel compact title="Loading available exams" />
      ) : data.length === 0 ? (
        <StatePanel type="empty" compact {...empty} />
      ) : (
        <ExamList exams={data} page={page} onPage={setPage} action={action} />
      )}
    </Card>
  );
}
