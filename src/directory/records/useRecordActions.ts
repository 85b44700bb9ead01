/*
 * Holds the dialog that is open over a list and the writes that start from it. A form calls save,
 * which throws on failure so that the form can tell why, while endSave closes the form, reloads
 * the list and reports success. Removal asks first, then runs as an operation whose busy state and
 * outcome are shared with the saved message.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { SaveOptions } from '@/app/http/recordsAt';
import { describeRequestError, PartlySaved } from '@/app/http/reply';
import { useOperation } from '@/app/http/useOperation';
import { counted } from '@/app/ui/counted';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { deactivateRecord, saveRecord, saveTeacherDesignations, saveTeacherSubjectAreas } from '../api';
import type { RecordPayload } from '../form/recordDraft';
import { leavingText } from '../leaving';
import type { Curriculum, DirectoryRecords, DirectoryType } from '../records';
import type { SectionLearnersMode } from '../roster/SectionLearnersDialog';
import type { DirectoryKind } from './kinds';

/** What stands over the list; at most one at a time. */
export type OpenDialog<Type extends DirectoryType> =
  | { dialog: 'details'; record: DirectoryRecords[Type] }
  | { dialog: 'form'; record: Partial<DirectoryRecords[Type]> }
  | { dialog: 'learners'; record: DirectoryRecords[Type]; mode: SectionLearnersMode }
  | { dialog: 'officers'; record?: DirectoryRecords[Type] }
  | {
      dialog: 'subsection' | 'movement' | 'rename' | 'password' | 'governance' | 'lms';
      record: DirectoryRecords[Type];
    }
  | { dialog: 'catalogs' | 'report' }
  | { dialog: 'analytics'; title: string };

type Options = { curriculum?: Curriculum; reload: () => Promise<void> };

/** Opens, saves and removes the records of a list. */
export function useRecordActions<Type extends DirectoryType>(
  kind: DirectoryKind<Type>,
  { curriculum, reload }: Options,
) {
  const navigate = useNavigate();
  const [open, setOpen] = useState<OpenDialog<Type> | null>(null);
  const { busy, outcome, run, clear } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();
  // Clears the outcome too, so an old message isn't left behind when the dialog is gone.
  const close = () => {
    setOpen(null);
    clear();
  };
  /** What the last write said belongs to another record. */
  const show = (next: OpenDialog<Type>) => {
    // The state of a write that is still running is left alone.
    if (!busy) clear();
    setOpen(next);
  };

  /** People have a page of their own. */
  function openRecord(record: DirectoryRecords[Type]) {
    if (kind.type === 'teachers') return navigate(`/teachers/${record.id}`);
    if (kind.type !== 'students') return show({ dialog: 'details', record });
    // The year is carried along if the record has one: learner 7 of year 3 opens
    // "/students/7?school_year_id=3".
    const year = 'school_year_id' in record && record.school_year_id;
    navigate(
      `/students/${record.id}${year ? `?${new URLSearchParams({ school_year_id: String(year) })}` : ''}`,
    );
  }

  /** For the form that is open, which tells why a write was refused. */
  async function save(
    payload: RecordPayload,
    edited: Partial<DirectoryRecords[Type]>,
    options: SaveOptions,
  ): Promise<void> {
    // The underscored fields go to requests of their own and the id comes from the edited record,
    // so none of them may reach the main body.
    const { _designations, _subject_area_keys, id: _id, ...fields } = payload;
    // A field that was emptied is sent as null, which differs from leaving it out. Zero and false
    // are kept.
    const body = Object.fromEntries(
      Object.entries(fields).map(([name, value]) => [name, value === '' ? null : value]),
    );
    if (curriculum) body.curriculum = curriculum.toLowerCase();
    const id = await saveRecord(kind.type, body, edited.id, options);
    // The linked writes need a teacher's id, so they can only follow the main one.
    if (kind.type !== 'teachers' || !id) return;
    // Saved again after a failure below, the same teacher is changed and not a second one added.
    setOpen({ dialog: 'form', record: { ...edited, id } as Partial<DirectoryRecords[Type]> });
    try {
      // One after the other: if the designations fail, the subject areas aren't tried. A part
      // missing from the payload is skipped, but an empty list is still sent, as it is truthy.
      if (_designations) await saveTeacherDesignations(id, { designations: _designations }, options);
      if (_subject_area_keys) await saveTeacherSubjectAreas(id, _subject_area_keys);
    } catch (failure) {
      // Not awaited, so the list can catch up with the saved main record while the form gets its
      // error at once.
      void reload();
      // The designation isn't reported as written, so the error carries the main fields without
      // it.
      const { designation: _unwritten, ...written } = body;
      throw new PartlySaved(
        `The main record was saved, but a linked update failed. Your edits remain open; retry Save to finish. ${describeRequestError(failure)}`,
        written,
        failure,
      );
    }
  }

  // Kept apart from save, which leaves the form open. The operation here sends no request; it only
  // makes the message the current outcome, and doesn't wait for the reload.
  function endSave() {
    setOpen(null);
    void reload();
    void run('save', async () => `${kind.singular} saved.`);
  }

  async function remove(record: DirectoryRecords[Type]) {
    const [name] = kind.texts(record);
    const isSection = kind.type === 'sections';
    // A missing count is taken as 0, and then the warning about learners without a section is left
    // out.
    const learners = ('total_count' in record && record.total_count) || 0;
    const confirmed = await confirmAction({
      text: isSection
        ? `Delete ${name} from the active sections directory? Connected historical records will be preserved.${
            learners
              ? ` ${counted(learners, 'learner')} will be without a section until added to another.`
              : ''
          }`
        : `Deactivate this ${kind.singular.toLowerCase()}?${kind.type === 'teachers' ? ` ${leavingText()}` : ''}`,
      confirmLabel: isSection ? 'Delete' : 'Deactivate',
      danger: true,
    });
    if (!confirmed) return;
    // A refused removal gives a falsy result, so the dialog stays open and the list isn't
    // reloaded.
    const isRemoved = await run('remove', async () => {
      await deactivateRecord(kind.type, record.id);
      return `${name} is no longer listed.`;
    });
    if (!isRemoved) return;
    setOpen(null);
    // Awaited, so the caller's promise settles after the list has been asked for again.
    await reload();
  }

  return { open, show, close, openRecord, save, endSave, remove, busy, outcome, confirmationModal };
}

export type RecordActions<Type extends DirectoryType> = ReturnType<typeof useRecordActions<Type>>;
