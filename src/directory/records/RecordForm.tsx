import { useRef, useState } from 'react';
import type { SaveOptions } from '@/app/http/recordsAt';
import { describeRequestError, PartlySaved } from '@/app/http/reply';
import { saveRecord } from '../api';
import { directoryEntityFields } from '../entityFields';
import type { RecordPayload } from '../form/recordDraft';
import { MasterRecordForm } from '../MasterRecordForm';
import type { DirectoryOptions, DirectoryType, Section } from '../records';
import { useFormOptions } from './useFormOptions';

export type FormSettings = {
  /** Those into which this user may put a learner, where that isn't all. */
  sections?: Section[];
  /** What the page decides, whatever the form held. */
  fixed?: Record<string, unknown>;
  /** Saves what belongs to the record but is stored beside it. */
  saveLinked?(id: number, payload: RecordPayload, options: SaveOptions): Promise<void>;
};

type Props = FormSettings & {
  type: DirectoryType;
  record: { id?: number };
  options: DirectoryOptions;
  onPartlySaved(): void;
  onSaved(written: object, remark?: string): void;
  onClose(): void;
};

/** The form of a record in the list, with the school's sections, rooms and teachers to choose from. */
export function RecordForm({ type, record, options, sections, fixed, saveLinked, ...on }: Props) {
  const formOptions = useFormOptions(options);
  const [id, setId] = useState(record.id);
  const done = useRef<{ written: object; remark?: string }>({ written: {} });

  async function save(payload: RecordPayload, sent: SaveOptions) {
    const { _designations, _subject_area_keys, id: _id, ...fields } = payload;
    const body: Record<string, unknown> = { ...fields, ...fixed };
    for (const [name, value] of Object.entries(body)) if (value === '') body[name] = null;
    const saved = await saveRecord(type, body, id, sent);
    done.current = { written: body, remark: saved.remark };
    if (!saveLinked) return;
    // Saved again after a failure below, the same record is changed and not a second one added.
    setId(saved.id);
    try {
      await saveLinked(saved.id, payload, sent);
    } catch (failure) {
      on.onPartlySaved();
      const { designation: _unwritten, ...written } = body;
      throw new PartlySaved(
        `The main record was saved, but a linked update failed. Your edits remain open; retry Save to finish. ${describeRequestError(failure)}`,
        written,
        failure,
      );
    }
  }

  return (
    <MasterRecordForm
      config={directoryEntityFields[type]}
      record={id ? { ...record, id } : record}
      options={sections ? { ...formOptions, sections } : formOptions}
      onClose={on.onClose}
      save={save}
      onSaved={() => on.onSaved(done.current.written, done.current.remark)}
    />
  );
}
