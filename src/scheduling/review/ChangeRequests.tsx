/*
 * Lists the schedule change requests of a review and lets the user answer the pending ones.
 * Approving and applying go straight through the write handed in, which posts, reports and
 * refreshes. Rejecting first opens a dialog for a reason, which posts by itself and then passes
 * its reply to the same write.
 */
import { useState } from 'react';
import { decidedAtOnce } from '@/app/http/lostAnswers';
import { Button } from '@/app/ui/Button';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { clockText } from '../programClock';
import { type MyProgramReview, postApplication, postDecision, type ScheduleChangeRequest } from './api';

type Props = {
  review: MyProgramReview;
  busy: boolean;
  /**
   * Takes the request as a function, so that the caller decides when it is sent. The text in done
   * stands in when the reply has no message.
   */
  write: (send: () => Promise<{ data: { message?: string } | null }>, done: string) => Promise<boolean>;
};

const done = 'Review saved.';

export function ChangeRequests({ review: { requests, sections }, busy, write }: Props) {
  // The request whose rejection is being written; null keeps the dialog away.
  const [rejected, setRejected] = useState<ScheduleChangeRequest | null>(null);
  // A section that the review doesn't list is shown by its id, so section 12 without a match reads
  // "Section 12".
  const nameOf = (id: number) => sections.find((section) => section.id === id)?.section_name ?? id;
  return (
    <section className="program-review__requests">
      <h3>Schedule change requests</h3>
      <ul>
        {requests.map((request) => {
          const { id, status, is_requester, can_review, approved, decision_note, proposal } = request;
          // Once a request is approved, Approve and Reject go away, while "Apply after changes"
          // stays for the requester and the reviewer as long as the status is pending.
          const decides = can_review && !approved;
          return (
            <li key={id}>
              <strong>
                {is_requester ? 'Your proposal' : 'Colleague proposal'} · {status}
              </strong>
              <p>
                {proposal.day_of_week} {clockText(proposal.time_start)}–{clockText(proposal.time_end)} ·
                Section {nameOf(proposal.section_id)}
              </p>
              {decision_note && <p>{decision_note}</p>}
              {status === 'pending' && (
                <div className="program-review__buttons">
                  {decides && (
                    <>
                      <Button
                        size="sm"
                        disabled={busy}
                        onClick={() =>
                          write(() => decidedAtOnce(postDecision(id, { decision: 'approve' })), done)
                        }
                      >
                        Approve after review
                      </Button>
                      <Button size="sm" disabled={busy} onClick={() => setRejected(request)}>
                        Reject
                      </Button>
                    </>
                  )}
                  {(is_requester || can_review) && (
                    <Button size="sm" disabled={busy} onClick={() => write(() => postApplication(id), done)}>
                      Apply after changes
                    </Button>
                  )}
                </div>
              )}
            </li>
          );
        })}
      </ul>
      {rejected && (
        <SaveDialog
          size="sm"
          title="Reject schedule change"
          submitLabel="Reject"
          danger
          keepAs={`rejection of schedule change ${rejected.id}`}
          record={{ note: '' }}
          save={({ note }, options) => postDecision(rejected.id, { decision: 'reject', note }, options)}
          onSaved={(reply) => {
            // Closes the dialog before the refresh, which may bring a list where this request is
            // no longer pending.
            setRejected(null);
            // The rejection has already been posted by the dialog. Wrapping its reply in a
            // function sends nothing again, but gives it the same message and refresh as the other
            // decisions.
            void write(async () => reply, done);
          }}
          onClose={() => setRejected(null)}
        >
          {(field) => (
            <TextAreaField
              className="form-grid__wide"
              label="Reason for rejecting this schedule change:"
              maxLength={1_000}
              {...field('note')}
            />
          )}
        </SaveDialog>
      )}
    </section>
  );
}
