/*
 * Lists the registrations that wait for a decision, six to a page, and passes a press on Approve
 * or Reject to the page. The address can name a request, and the list then starts on the page that
 * has it. Rows go through useHeldRows before they are drawn, so each comes with a mark for being
 * gone. The card vanishes when no rows are left.
 */
import { Check, Clock, ShieldCheck, X } from 'lucide-react';
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { momentText } from '@/app/dates/clock';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { PaginationBar } from '@/app/ui/PaginationBar';
import type { Reading } from '@/app/ui/table/heldRows';
import { useHeldRows } from '@/app/ui/table/useHeldRows';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { learnerOnRecord, livenessText } from './accountRules';
import type { Decision } from './api';
import { OpenedRecord } from './OpenedRecord';
import type { RegistrationRequest } from './records';
import './RegistrationRequests.css';

type Decide = (request: RegistrationRequest, decision: Decision) => void;
/**
 * The reading tells useHeldRows which reply the requests came from.
 */
type Props = { requests: RegistrationRequest[]; reading: Reading; onDecide: Decide };

/**
 * The starting page, the cut of the rows and the bar below all count with this number, so they
 * must share it.
 */
const pageSize = 6;

export function RegistrationRequests({ requests, reading, onDecide }: Props) {
  const [params] = useSearchParams();
  // A notice leads to the one that it is about.
  const asked = requests.findIndex(({ id }) => String(id) === params.get('request'));
  // Null until the user turns a page. From then on the chosen page wins over the request in the
  // address.
  const [chosen, setPage] = useState<number | null>(null);
  // A request at index 13 gives floor(13 / 6) + 1, which is page 3. If none is found, the index -1
  // is raised to 0 and page 1 opens.
  const page = chosen ?? Math.floor(Math.max(asked, 0) / pageSize) + 1;
  const shown = usePagedRows(requests, page, pageSize);
  // Gets the rows of this page and, apart from them, all requests, so that a request on another
  // page can be told from one that has left the list.
  const { rows } = useHeldRows(reading, { rows: shown.rows, all: requests, keyOf: ({ id }) => id });
  // Stands after the hooks, which React needs in the same order on every render. It looks at the
  // held rows and not at the requests, so a held row keeps the card in place.
  if (rows.length === 0) return null;
  return (
    <Card
      eyebrow="School-validated learner requests"
      title={
        <>
          Pending approvals{' '}
          <small className="registration-requests__about">
            Review registration and section-change requests before the shared learner record is updated.
          </small>
        </>
      }
      aside={
        <Badge tone="warning">
          <Clock size={14} aria-hidden /> {requests.length} pending
        </Badge>
      }
    >
      <ul className="registration-requests">
        {rows.map(({ row, gone }) => (
          <Request key={row.id} request={row} gone={gone} onDecide={onDecide} />
        ))}
      </ul>
      <PaginationBar
        page={shown.page}
        pages={shown.pages}
        total={shown.total}
        pageSize={pageSize}
        onChange={setPage}
      />
    </Card>
  );
}

/**
 * The server's own wording goes first. Without it the type 'teacher' gives "teacher registration",
 * and a missing type gives "Student registration". The decision dialog uses the same text.
 */
export const requestKind = ({ display_type, request_type }: RegistrationRequest) =>
  display_type || `${request_type || 'Student'} registration`;

/**
 * A text in gone marks a row that has left the list; it is put on the actions as data-gone for the
 * style sheet.
 */
type RequestProps = { request: RegistrationRequest; gone?: string; onDecide: Decide };

function Request({ request, gone, onDecide }: RequestProps) {
  const {
    full_name,
    student_id,
    request_data,
    section_name,
    from_section_name,
    applicant_note,
    likely_learners,
  } = request;
  // Each inner array becomes one line of details, and its parts may be false or empty. A student
  // without a student_id gets a note on the unknown LRN, worded by whether likely learners were
  // found. The contact address is listed only when it differs from the Google one, which has a
  // line of its own.
  const lines = [
    [`LRN/username: ${request.username}`, section_name && `Requested: ${section_name}`],
    [from_section_name && `Current: ${from_section_name}`],
    [
      request.request_type === 'student' &&
        !student_id &&
        (likely_learners.length > 0
          ? 'This LRN is not on record, but the name and birthdate are'
          : 'This LRN is not on record: approval adds the learner'),
    ],
    [...likely_learners.map(learnerOnRecord)],
    [request_data.position, request_data.designation],
    [request.school_name, `submitted ${momentText(request.created_at)}`],
    [
      request_data.email !== request_data.google_email &&
        request_data.email &&
        `E-mail: ${request_data.email}`,
    ],
    [request_data.google_email && `Google: ${request_data.google_email}`],
    [livenessText(request_data)],
  ];
  // A photo needs a student request that is already tied to a learner; others show the shield
  // icon.
  return (
    <li className="registration-request">
      {request.request_type === 'student' && student_id ? (
        <LearnerPhoto studentId={student_id} ready={request.selfie_ready} name={full_name} iconFallback />
      ) : (
        <ShieldCheck className="registration-request__icon" size={24} aria-hidden />
      )}
      <div className="registration-request__who">
        <strong>{full_name}</strong>
        <small>
          {requestKind(request)} {request.sso_provider === 'google' && <Badge tone="info">Google SSO</Badge>}
        </small>
      </div>
      <div className="registration-request__actions" data-gone={gone} data-print="hide">
        <Button
          variant="primary"
          size="sm"
          icon={Check}
          aria-label={`Approve ${full_name}`}
          title="Approve request"
          onClick={() => onDecide(request, 'approved')}
        >
          Approve
        </Button>
        <Button
          size="sm"
          icon={X}
          aria-label={`Reject ${full_name}`}
          title="Reject request"
          onClick={() => onDecide(request, 'rejected')}
        >
          Reject
        </Button>
      </div>
      <div className="registration-request__details">
        {lines.map((parts) => {
          // Drops the missing parts before joining, so no separator is left dangling: a username
          // without a requested section gives just the username. A line with no parts becomes an
          // empty string and draws nothing.
          const text = parts.filter(Boolean).join(' · ');
          return text && <span key={text}>{text}</span>;
        })}
        <OpenedRecord request={request} />
        {likely_learners.length > 0 && <Badge tone="warning">Mistyped LRN?</Badge>}
        {applicant_note && <p>{applicant_note}</p>}
      </div>
    </li>
  );
}
