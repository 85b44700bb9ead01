/*
 * Shows a learner's placement with the request that waits for approval, and sends a new request.
 * useLoad fills `data` first; a request that goes through replaces it with the enrollment from its
 * own reply, so no second load is needed. A load error or a failed request takes the place of both
 * the facts and the form until a retry clears the way.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { ProfilePanel } from '../ProfilePanel';
import { askForSection, getOwnEnrollment, type OwnEnrollment } from './api';
import { SectionRequestForm } from './SectionRequestForm';

/** Where the learner is enrolled, and the way to ask for another section. */
export function EnrollmentPanel() {
  const { data, error, loading, reload, setData } = useLoad(getOwnEnrollment, [], {
    fallback: 'Your section information could not be loaded.',
  });
  const { busy, outcome, run, clear } = useOperation();
  // Part of the form's key: a higher count mounts a new form, whose choice starts from the
  // enrollment just received.
  const [requests, setRequests] = useState(0);

  // setData has to run before the count goes up, so that the new form mounts on the new enrollment
  // and not on the old one.
  async function ask(section: number) {
    const isSent = await run(
      'ask',
      async () => {
        const { enrollment, message } = await askForSection(section);
        setData(enrollment);
        return message || 'Section enrollment updated.';
      },
      'Your section enrollment could not be updated.',
    );
    if (isSent) setRequests((count) => count + 1);
  }
  // A successful outcome carries text too, which the form shows as its message, so the `failed`
  // flag decides what counts as a problem here. A load error goes before it.
  const problem = error || (outcome?.failed ? outcome.text : '');

  return (
    <ProfilePanel eyebrow="Current school year" title="Section & subsection">
      {problem ? (
        <StatePanel
          type="error"
          compact
          message={problem}
          retrying={loading}
          // Else a request that was not sent would look as if it had been.
          onlyWhenPressed={!error}
          onRetry={() => {
            // Without this the failed outcome would keep `problem` set, and the error would stay
            // even after a good reload.
            clear();
            void reload();
          }}
        />
      ) : data ? (
        <>
          <Placement enrollment={data} />
          {data.can_update ? (
            <SectionRequestForm
              // What was asked for stands above now.
              key={requests}
              enrollment={data}
              busy={busy !== null}
              message={outcome?.text}
              onAsk={ask}
            />
          ) : (
            <StatePanel
              type="empty"
              compact
              title="No active enrollment"
              message={data.unavailable_message ?? undefined}
            />
          )}
        </>
      ) : (
        <StatePanel compact title="Loading section information" />
      )}
    </ProfilePanel>
  );
}

/**
 * Either part may be missing: without a current enrollment there are no facts, and without a
 * waiting request no notice.
 */
function Placement({ enrollment }: { enrollment: OwnEnrollment }) {
  const { current, school_year, pending_request } = enrollment;
  return (
    <>
      {current && (
        <FactList
          facts={[
            ['School year', school_year.label],
            ['Grade level', current.grade_name],
            ['Current section', current.base_name],
            ['Current subsection', current.subsection || 'Whole section'],
          ]}
        />
      )}
      {pending_request && (
        <Notice tone="warning" title="Approval pending">
          Requested: {pending_request.section_name}. Your adviser, principal, or administrator must approve
          this before your enrollment changes.
        </Notice>
      )}
    </>
  );
}
