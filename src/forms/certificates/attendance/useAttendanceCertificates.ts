/*
 * Holds the whole state of the attendance certificate page and the actions on it. Filters live in
 * the address; the term decides which register is loaded, and the other filters narrow its rows in
 * the browser. Rows flow from sorted items to the section, then to the visible rows, then to those
 * that can be selected. Issuing, revoking and exporting share one `operation`, whose state gives
 * the page its outcome and its busy flags. A failed write reloads the register as well.
 */
import { useMemo, useState } from 'react';
import { decidedAtOnce } from '@/app/http/lostAnswers';
import type { SaveOptions } from '@/app/http/recordsAt';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { sortLearnersMaleFirst } from '@/papers/learnerOrder';
import { getAttendanceRegister, revokeCertificate } from '../api';
import type { AttendanceAwardRegister, AttendanceAwardRow } from '../records';
import { certificateRowKey, filterCertificateRows, isCertificateIssuable } from '../registerRows';
import { useCertificateSelection } from '../useCertificateSelection';
import { useStateOf } from '../useStateOf';
import { issueToRow } from './issueMissing';
import { statusChoices } from './rowStatus';
import { type FileFormat, useAttendanceExport } from './useAttendanceExport';

export const terms = ['1', '2', '3'];

/**
 * One array for all renders, so that "nothing listed" keeps the same identity.
 */
const noKeys: readonly string[] = [];

export type AttendanceCertificates = ReturnType<typeof useAttendanceCertificates>;

export function useAttendanceCertificates() {
  // While another term loads, the frame around its learners stays as it is.
  const [frame, setFrame] = useState<AttendanceAwardRegister | null>(null);
  // The allowed sections are undefined until a first register has come, since their ids aren't
  // known before that. The empty string is among them because it means all sections.
  const { filters, page, set, setPage } = useAddressFilters(
    { term: '1', section_id: '', search: '', status: 'all' },
    {
      term: terms,
      section_id: frame ? ['', ...(frame.sections ?? []).map(({ id }) => String(id))] : undefined,
      status: statusChoices.map(({ value }) => value),
    },
  );
  const { term, section_id: section } = filters;
  const register = useLoad((signal) => getAttendanceRegister(term, signal), [term], {
    keepAs: 'attendance certificates',
  });
  // Setting state during render is allowed here because the comparison ends it: on the next pass
  // `frame` equals the data and nothing is set. Without the test React would render in an endless
  // loop.
  if (register.data && register.data !== frame) setFrame(register.data);

  // A whole school is put in order once, not at every letter of the search.
  const items = useMemo(() => sortLearnersMaleFirst(register.data?.items), [register.data]);
  const inSection = filterCertificateRows(items, { section });
  const rows = filterCertificateRows(inSection, filters);
  const issuable = rows.filter((row) => isCertificateIssuable(row, register.data?.can_issue));

  // Selection, preview and download list are tied to this key. Term 2 with section 14 gives "2
  // 14"; search and status aren't part of it.
  const shown = `${term} ${section}`;
  const selection = useCertificateSelection(shown, issuable, certificateRowKey);
  // Keys are kept rather than rows, so after a reload the dialogs show the newer row with the same
  // key. They are looked up in `items`, not in `rows`, so a search or status filter that hides a
  // learner doesn't close the dialog.
  const [previewedKey, setPreviewed] = useStateOf<string | null>(shown, null);
  const [listedKeys, setListed] = useStateOf(shown, noKeys);

  const operation = useOperation();
  const files = useAttendanceExport(term, register, operation);
  /** What was said of another certificate. */
  const forget = () => operation.outcome && operation.clear();

  /** A write that failed may have reached the server all the same: the register tells. */
  async function send(change: () => Promise<void>) {
    try {
      await change();
    } catch (failure) {
      // Not awaited, so the caller learns of the failure without waiting for the reload.
      void register.reload();
      throw failure;
    }
  }

  // The reload is awaited before `done` is returned, so the success message doesn't come ahead of
  // the rows it speaks of.
  function write(key: string, change: () => Promise<void>, done: string) {
    return operation.run(key, async () => {
      await send(change);
      await register.reload();
      return done;
    });
  }

  return {
    frame,
    register,
    filters,
    change: set,
    // The term stays. The selection is cleared by hand because the key above doesn't change when
    // no section was chosen.
    clearFilters() {
      set({ search: '', status: 'all', section_id: '' });
      selection.clear();
    },
    page,
    setPage,
    inSection,
    rows,
    issuable,
    selection,
    outcome: operation.outcome,
    running: operation.busy,
    /** Nothing else can be begun at the moment. */
    busy: operation.busy !== null || register.loading,
    previewed: items.find((row) => certificateRowKey(row) === previewedKey),
    // An old outcome is dropped when a row is opened, not when the preview closes, so the page can
    // still show what was just done. `list` keeps to the same rule.
    preview(row: AttendanceAwardRow | null) {
      if (row) forget();
      setPreviewed(row && certificateRowKey(row));
    },
    issue: (row: AttendanceAwardRow) =>
      write(
        'issue',
        () => decidedAtOnce(issueToRow(row, term)),
        'Certificate issued. View the PDF or download a PDF or JPEG.',
      ),
    /** For its dialog, which tells itself why that failed. */
    revoke: (certificate: number, reason: string, options: SaveOptions) =>
      send(() => revokeCertificate('attendance', certificate, reason, options)),
    // The change is empty because `revoke` has already done the work; `write` is used here for its
    // reload and its message.
    revoked() {
      setPreviewed(null);
      void write('revoke', async () => {}, 'Certificate revoked. The audit history is retained.');
    },
    /** The rows that wait in the download dialog. */
    listed: items.filter((row) => listedKeys.includes(certificateRowKey(row))),
    list(listed: readonly AttendanceAwardRow[]) {
      if (listed.length > 0) forget();
      setListed(listed.map(certificateRowKey));
    },
    async download(format: FileFormat) {
      // The list is emptied after success alone. A failed or stopped export keeps its rows, ready
      // for another try.
      if (await files.exportRows(listedKeys, format)) setListed(noKeys);
    },
    view: (row: AttendanceAwardRow) => files.exportRows([certificateRowKey(row)], 'pdf', true),
    progress: files.progress,
    stop: files.stop,
  };
}
