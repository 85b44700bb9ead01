/*
 * Takes one SF1 workbook and an optional grade, sends them, and tells the parent how it ended.
 * File and grade are held in state until the import succeeds, while the busy state of useOperation
 * locks the controls. The parent gets the log through one callback or a readable reason through
 * the other.
 */
import { useState } from 'react';
import { describeRequestError } from '@/app/http/reply';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FileField } from '@/app/ui/FileField';
import { directoryOptionLists } from '../entityFields';
import { importSf1 } from './api';

type Props = { onImported: (log: string) => void; onFailed: (reason: string) => void };

const grades = directoryOptionLists.grade_number.map(([value]) => ({ value, label: value }));

/** Sends one workbook; the file stays chosen only when the import fails. */
export function Sf1Upload({ onImported, onFailed }: Props) {
  const [file, setFile] = useState<File | null>(null);
  const [grade, setGrade] = useState('');
  const { busy, run } = useOperation();

  const send = (form: HTMLFormElement) =>
    run('import', async () => {
      // Without a file nothing is sent and neither callback is called.
      if (!file) return;
      try {
        const log = await importSf1(file, grade);
        // FileField is given no value, so emptying the state alone would not clear its input; the
        // form reset does that.
        form.reset();
        setFile(null);
        setGrade('');
        onImported(log ?? '');
      } catch (failure) {
        onFailed(describeRequestError(failure, 'SF1 import failed.'));
        // Thrown again so that run learns of the failure too, instead of taking the import for a
        // success.
        throw failure;
      }
    });

  return (
    <Card
      title="Upload official SF1 workbook"
      aside={<small>.xls or .xlsx · maximum 20 MB · one controlled import at a time</small>}
    >
      <form
        className="form-grid"
        onSubmit={(event) => {
          event.preventDefault();
          // currentTarget is read now because it is null after the event has been handled, and
          // send needs the form after its await.
          void send(event.currentTarget);
        }}
      >
        <FileField
          label="SF1 Excel file"
          required
          accept=".xls,.xlsx"
          disabled={busy !== null}
          onChoose={setFile}
        />
        <ChoiceField
          label="Grade override (optional)"
          blank="Auto-detect"
          choices={grades}
          disabled={busy !== null}
          value={grade}
          onChange={setGrade}
        />
        <div className="form-grid__wide">
          <Button type="submit" variant="primary" disabled={busy !== null}>
            {busy ? 'Importing…' : 'Import and validate'}
          </Button>
        </div>
      </form>
    </Card>
  );
}
