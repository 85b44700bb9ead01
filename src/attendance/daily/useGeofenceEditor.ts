import { useState } from 'react';
import { describeRequestError, fieldErrors } from '@/app/http/reply';
import { getGeofence, putGeofence } from '../api';
import { captureDeviceLocation } from '../deviceLocation';
import { coordinate, draftOf, type GeofenceDraft, policyOf } from '../geofenceDraft';

export type GeofenceEditor = {
  /** None while the policy is being loaded, and when that has failed. */
  draft: GeofenceDraft | null;
  error: string;
  /** What the server said of fields, by their names. */
  refused?: Record<string, string>;
  /** How exact the device's position was, in metres, once it has filled in the centre. */
  detectedAccuracy: number | null;
  saving: boolean;
  change: (change: Partial<GeofenceDraft>) => void;
  takeCentre: () => Promise<void>;
  save: () => Promise<void>;
  close: () => void;
};

type EditorState = Pick<GeofenceEditor, 'draft' | 'error' | 'refused' | 'detectedAccuracy'>;

const empty: EditorState = { draft: null, error: '', detectedAccuracy: null };

/** The school's centre and radius. The form's own fields see to it that nothing incomplete is saved. */
export function useGeofenceEditor(onSaved: () => void) {
  const [state, setState] = useState<EditorState | null>(null);
  const [saving, setSaving] = useState(false);
  const update = (change: Partial<EditorState>) => setState((was) => was && { ...was, ...change });

  async function open() {
    setState(empty);
    try {
      update({ draft: draftOf(await getGeofence()) });
    } catch (failure) {
      update({ error: describeRequestError(failure) });
    }
  }

  const change = (fields: Partial<GeofenceDraft>) =>
    setState((was) => (was?.draft ? { ...was, draft: { ...was.draft, ...fields } } : was));

  const editor: GeofenceEditor | null = state && {
    ...state,
    saving,
    change,
    close: () => setState(null),
    takeCentre: async () => {
      try {
        const { latitude, longitude, accuracy_meters } = await captureDeviceLocation({ force: true });
        change({ latitude: coordinate(latitude), longitude: coordinate(longitude) });
        update({ detectedAccuracy: accuracy_meters, error: '' });
      } catch (failure) {
        update({ error: describeRequestError(failure) });
      }
    },
    save: async () => {
      if (!state.draft || saving) return;
      setSaving(true);
      try {
        await putGeofence(policyOf(state.draft));
        setState(null);
        onSaved();
      } catch (failure) {
        update({ error: describeRequestError(failure), refused: fieldErrors(failure) });
      } finally {
        setSaving(false);
      }
    },
  };
  return { editor, open };
}
