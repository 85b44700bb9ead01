import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import type { FieldOf } from '@/app/ui/useSaveForm';
import type { MeasurementForm } from './measurementForm';

/** What health personnel observe beside height and weight. */
export const ClinicalFields = ({ field }: { field: FieldOf<MeasurementForm> }) => (
  <div className="measurement-fields">
    <TextField label="Height remark" {...field('height_remark')} />
    <TextField label="Weight remark" {...field('weight_remark')} />
    <TextField label="Blood pressure" placeholder="120/80" {...field('blood_pressure')} />
    <fieldset className="vision-fields">
      <legend>Vision left / right</legend>
      <TextField
        label={<span className="spoken-only">Vision left</span>}
        placeholder="Left"
        {...field('vision_left')}
      />
      <TextField
        label={<span className="spoken-only">Vision right</span>}
        placeholder="Right"
        {...field('vision_right')}
      />
    </fieldset>
    <TextAreaField className="form-grid__wide" label="Health remarks" rows={3} {...field('remarks')} />
  </div>
);
