/*
 * Edits whether one examination must be taken at school and how near to it. SaveDialog gets two
 * views of the exam: `record`, with a radius filled in, and `stored`, where a radius that was
 * never set is null. The render function builds the fields from `field`, and `save` hands their
 * values to `saveExamLocation` with the exam's id. The component keeps no state of its own; the
 * two callbacks tell its parent when to take it away.
 */
import { buildConfig } from '@/app/config/config';
import { Checkbox } from '@/app/ui/Checkbox';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import type { ExamListEntry } from '../records';
import { saveExamLocation } from './api';

/**
 * There is no open flag: StaffExams shows the dialog by rendering it, and both callbacks end that
 * there.
 */
type Props = { exam: ExamListEntry; onClose: () => void; onSaved: () => void };

/**
 * Read once when the module loads. The notice takes its title from the exam's own `school_name`
 * instead, so the two names come from different sources.
 */
const school = buildConfig.schoolDisplayName;

/** Whether an examination is taken at school, and how near to it. */
export function ExamLocationDialog({ exam, onClose, onSaved }: Props) {
  // May be null or absent, and then no notice is shown. The starting radius is the first value
  // that isn't empty: the exam's own, then the school's, then 300. An exam with null at a school
  // with 150 m starts at 150, and a stored 0 is passed over as well.
  const { school_location: place } = exam;
  return (
    <SaveDialog
      eyebrow="Term exam management"
      title={exam.title || 'Manage examination'}
      submitLabel="Save exam location"
      keepAs={`place of examination ${exam.id}`}
      record={{
        requires_school_location: Boolean(exam.requires_school_location),
        location_radius_meters: exam.location_radius_meters || place?.radius_meters || 300,
      }}
      stored={{
        requires_school_location: Boolean(exam.requires_school_location),
        location_radius_meters: exam.location_radius_meters ?? null,
      }}
      save={({ requires_school_location, location_radius_meters }, options) =>
        saveExamLocation(
          exam.id,
          { requires_school_location, location_radius_meters: Number(location_radius_meters) },
          options,
        )
      }
      fallback="The examination location requirement could not be saved."
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field) => (
        <>
          <p className="form-grid__wide">
            Require a fresh, precise device-location reading before the learner can read the warning or begin
            this examination. The configured {school} coordinates remain the authoritative location.
          </p>
          {place && (
            <div className="form-grid__wide">
              <Notice tone={place.enabled ? 'info' : 'warning'} title={place.school_name}>
                {place.enabled
                  ? `School geofence is active. Current default radius: ${place.radius_meters} m.`
                  : 'The school geofence must be enabled in Camera & Geofencing before this requirement can be activated.'}
              </Notice>
            </div>
          )}
          <Checkbox
            {...field('requires_school_location')}
            className="form-grid__wide"
            label={
              <>
                <strong>Require presence at {school}</strong>
                <br />
                Students outside the permitted radius cannot open or start the exam.
              </>
            }
          />
          <TextField
            {...field('location_radius_meters')}
            label="Permitted radius (meters)"
            type="number"
            required
            min={50}
            max={2000}
            step={1}
          />
        </>
      )}
    </SaveDialog>
  );
}
