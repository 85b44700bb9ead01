/*
 * Reads and saves the health settings of the viewer's school, behind the `manage_health` check
 * that wraps both routes. A read gives the stored row, or the defaults when the school has none. A
 * save lays the request's changes over that same read and writes the row whole. The table `fields`
 * parses both ways and also names the columns, so its keys must match those of `health_settings`.
 */
import type { HealthSettings } from '../../src/health/records.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { changesOf } from '../core/changes.ts';
import { flag, oneOf, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';

const managers = holders('manage_health');

export const healthSettingsRoutes: Routes = {
  'GET /health/settings': managers((call) => ({ settings: settingsOf(call) })),
  'PUT /health/settings': managers(saveSettings),
};

const unset: HealthSettings = {
  show_blood_pressure: false,
  show_vision: false,
  show_general_remarks: false,
  height_input_unit: 'cm',
  height_remark_options: '',
  weight_remark_options: '',
};

const fields = {
  show_blood_pressure: flag,
  show_vision: flag,
  show_general_remarks: flag,
  height_input_unit: oneOf('cm', 'm'),
  height_remark_options: optional(text(5_000), ''),
  weight_remark_options: optional(text(5_000), ''),
};

function settingsOf({ db, viewer }: Call): HealthSettings {
  const stored = db.get('SELECT * FROM health_settings WHERE school_id = ?', [viewer.school_id]);
  return stored ? readFields(stored, fields) : unset;
}

function saveSettings(call: Call): HealthSettings {
  const stored = settingsOf(call);
  // Later keys win in the spread, so a setting that the request does not change keeps its stored
  // value or its default.
  const settings = readFields({ ...stored, ...changesOf(call, stored) }, fields);
  const names = Object.keys(fields);
  // A replaced row loses what is not listed here, which is why the columns come from `fields` and
  // not from the changes.
  call.db.run(
    `INSERT OR REPLACE INTO health_settings (school_id, ${names.join(', ')})
     VALUES (:school_id, ${names.map((name) => `:${name}`).join(', ')})`,
    { ...settings, school_id: call.viewer.school_id },
  );
  return settings;
}
