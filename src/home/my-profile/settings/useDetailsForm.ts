/*
 * Keeps the draft of the own details, sends it and takes over what was stored as the new starting
 * point. A save writes the details first and the subject areas second, and the second only if they
 * changed. Afterwards the page is told what is different in the profile.
 */
import { useRef, useState } from 'react';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { describeRequestError, PartlySaved } from '@/app/http/reply';
import { useNameQuestion } from '@/app/ui/useNameQuestion';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { saveOwnSubjectAreas, saveProfile } from '../api';
import type { OwnProfile } from '../records';
import { changedBy, type EditedDetails, editedDetails } from './detailsForm';

/** The form of the own details. Subject areas are kept apart from them, and written after them. */
export function useDetailsForm(profile: OwnProfile, onSaved: (saved: Partial<OwnProfile>) => void) {
  const [opened, setOpened] = useState(() => editedDetails(profile));
  const [isSaved, setIsSaved] = useState(false);
  // Moves on only after the areas were written, so a failed write is tried again at the next save.
  const savedAreas = useRef(opened.subject_area_keys);

  async function save(draft: Draft<EditedDetails>, options: SaveOptions): Promise<EditedDetails> {
    setIsSaved(false);
    const details = { ...draft } as EditedDetails;
    if (draft.auxiliary_designations) {
      // Rows that were added and left empty are dropped before sending.
      details.auxiliary_designations = draft.auxiliary_designations.filter(Boolean);
    }
    // The server's answer outweighs what was sent, as it may store a value in another form.
    const stored = { ...details, ...(await saveProfile({ ...profile, ...details }, options)) };
    const areas = draft.subject_area_keys;
    // Compared as joined text, so the same areas in another order count as a change.
    if (profile.teacher_id && areas && String(areas) !== String(savedAreas.current)) {
      try {
        await saveOwnSubjectAreas(profile.teacher_id, areas);
      } catch (failure) {
        throw new PartlySaved(
          `Personal details saved, but subject-area tags were not saved. Retry Save profile. ${describeRequestError(failure)}`,
          stored,
          failure,
        );
      }
      savedAreas.current = areas;
    }
    return stored;
  }

  const { mayRename, nameQuestion } = useNameQuestion(opened);
  const form = useSaveForm<EditedDetails, EditedDetails>({
    keepAs: 'own details',
    record: opened,
    stored: { ...profile, subject_area_keys: opened.subject_area_keys },
    maySend: mayRename,
    save,
    onSaved(saved) {
      setOpened(saved);
      form.takeStored(saved);
      setIsSaved(true);
      onSaved(changedBy(saved, profile));
    },
  });
  // The notice of success goes as soon as something new is typed.
  return { ...form, nameQuestion, isSaved: isSaved && !form.unsaved };
}

export type DetailsForm = ReturnType<typeof useDetailsForm>;
