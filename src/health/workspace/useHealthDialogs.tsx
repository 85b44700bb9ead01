/*
 * Keeps which dialogs are open over the health page, and returns the functions that open them
 * together with the elements to render. The list behind a figure closes when a history or a form
 * is opened from it, while a form opened from a history leaves that learner set. Saving reloads
 * the data of the page and may lead on to the next learner.
 */
import { useState } from 'react';
import { HealthMeasurementDialog, type MeasurementStart } from '../HealthMeasurementDialog';
import { HealthHistoryDialog } from '../history/HealthHistoryDialog';
import type { HealthStudentOption, HealthWorkspaceData } from '../records';
import { useHealthScope } from '../useHealthScope';
import type { Metric } from './filters';
import { HealthInsightDialog } from './HealthInsightDialog';
import type { HealthWorkspace } from './useHealthWorkspace';
import { useMeasuringInTurn } from './useMeasuringInTurn';

/** Whoever has chosen a section measures its learners. */
function ofChosenSection(data: HealthWorkspaceData, section: string): HealthWorkspaceData {
  if (!section) return data;
  // The filter has the section as text, so '4' is compared as the number 4. Only the learners on
  // offer are narrowed; the rest of the data stays as it is.
  const student_options = data.student_options?.filter(({ section_id }) => section_id === Number(section));
  return { ...data, student_options };
}

/** What lies over the page: a form, a learner's history, the learners behind a figure. */
export function useHealthDialogs({ data, filters, loading, setPage, reload }: HealthWorkspace) {
  const scope = useHealthScope();
  // There are two kinds of null: without the object no form is open, while a null record opens a
  // form that starts without a learner.
  const [measured, setMeasured] = useState<{ record: MeasurementStart | null } | null>(null);
  const [viewed, view] = useState<HealthStudentOption | null>(null);
  const [metric, analyse] = useState<Metric | null>(null);
  const measure = (record: MeasurementStart | null) => setMeasured({ record });
  // Under the unmeasured filter, a learner can drop out of the list by being measured, which
  // shrinks tells. Before the first reply, there is one page.
  const goOnAfter = useMeasuringInTurn({
    covered: measured !== null,
    loading,
    reply: data,
    shrinks: filters.bmi_status === 'unmeasured',
    page: data?.pagination.page ?? 1,
    pages: data?.pagination.last_page ?? 1,
    setPage,
  });

  const dialogs = (
    <>
      {metric && (
        <HealthInsightDialog
          key={metric.key}
          metric={metric}
          scope={scope}
          initialFilters={filters}
          onClose={() => analyse(null)}
          onStudent={(learner) => {
            analyse(null);
            view(learner);
          }}
          onEdit={(record) => {
            analyse(null);
            measure(record);
          }}
        />
      )}
      <HealthHistoryDialog
        student={viewed}
        scope={scope}
        onClose={() => view(null)}
        onEdit={measure}
        onDeleted={reload}
      />
      {measured && data && (
        <HealthMeasurementDialog
          key={measured.record?.id ?? 'new'}
          open
          record={measured.record}
          data={measured.record ? data : ofChosenSection(data, filters.section_id)}
          scope={scope}
          onClose={() => setMeasured(null)}
          onSaved={() => {
            // The reload isn't awaited. Only a form that began with a learner's record, and not
            // from a history, goes on to the next learner.
            void reload();
            if (measured.record && !viewed) goOnAfter(measured.record.student_id);
          }}
        />
      )}
    </>
  );
  return { measure, view, analyse, dialogs };
}
