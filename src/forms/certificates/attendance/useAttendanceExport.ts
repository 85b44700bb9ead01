/*
 * Turns certificate keys into a file that is downloaded or opened in a window. An export first
 * makes sure that each certificate is issued, then builds the documents from the resulting
 * register, and finally delivers the file. Progress text and a stop flag are shared by the issuing
 * and the preparing step, and the whole runs as one `operation` named "export".
 */
import { useEffect, useRef, useState } from 'react';
import { downloadFile } from '@/app/export/download';
import { openFileWindow } from '@/app/export/fileWindow';
import type { Loaded } from '@/app/http/useLoad';
import type { Operation } from '@/app/http/useOperation';
import { counted } from '@/app/ui/counted';
import { exportFailure } from '../../kit/exportFailure';
import { attendanceCertificateDocument } from '../certificateDocuments';
import { exportAttendanceCertificates } from '../exportCertificates';
import type { AttendanceAwardRegister } from '../records';
import { isCertificateIssued } from '../registerRows';
import { findRows, issueMissing } from './issueMissing';

export type FileFormat = 'pdf' | 'jpeg';

type Register = Loaded<AttendanceAwardRegister>;

/** Makes files of certificates, and first issues those that aren't issued yet. */
export function useAttendanceExport(term: string, register: Register, operation: Operation) {
  const [progress, setProgress] = useState('');
  // A ref rather than state, so that loops already running see a stop at their next check instead
  // of the value from an old render.
  const stopped = useRef(false);
  useEffect(
    () => () => {
      // Leaving the page stops the export just as the stop button does.
      stopped.current = true;
    },
    [],
  );
  const cancelled = () => stopped.current;
  // Takes the step first and the numbers later: `report('Issuing')` called with 2 and 5 gives
  // "Issuing certificate 2 of 5…".
  const report = (step: string) => (current: number, total: number) =>
    setProgress(`${step} certificate ${current} of ${total}…`);

  async function issuedRegister(keys: readonly string[]): Promise<AttendanceAwardRegister> {
    // When the loaded register shows all of them as issued, nothing is asked of the server.
    // Otherwise `issueMissing` starts from a fresh register.
    if (register.data && findRows(register.data, keys).every(isCertificateIssued)) return register.data;
    try {
      const issued = await issueMissing(term, keys, { progress: report('Issuing'), cancelled });
      register.setData(issued);
      return issued;
    } catch (failure) {
      // Some may have been issued all the same.
      void register.reload();
      throw failure;
    }
  }

  /** A PDF to view opens in a window of its own, if the browser lets it. */
  function exportRows(keys: readonly string[], format: FileFormat, view = false): Promise<boolean> {
    return operation.run('export', async () => {
      // Opened before the first await, because browsers tend to block a window that isn't a direct
      // answer to a click. It shows a placeholder title until the PDF is there.
      const fileWindow = view ? openFileWindow('Preparing certificate PDF') : null;
      // Clears a stop left over from an earlier export, which would otherwise cancel this one at
      // its first check.
      stopped.current = false;
      try {
        const issued = await issuedRegister(keys);
        const { blob, filename } = await exportAttendanceCertificates(
          findRows(issued, keys).map((row) => attendanceCertificateDocument(row, issued, term)),
          { format, progress: report('Preparing'), cancelled },
        );
        // Undefined when no window was asked for or none was opened; the file is then downloaded
        // instead, and the message says so.
        const opened = fileWindow?.show(blob);
        if (!opened) downloadFile(blob, filename);
        return `${counted(keys.length, 'certificate')} ${opened ? 'opened as PDF' : 'downloaded'}.`;
      } catch (failure) {
        // Without this the window would stay behind, still waiting for a PDF.
        fileWindow?.close();
        throw exportFailure(failure, 'The download could not be prepared.');
      } finally {
        setProgress('');
      }
    });
  }

  return {
    progress,
    exportRows,
    stop() {
      stopped.current = true;
    },
  };
}
