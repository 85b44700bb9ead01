/*
 * Derives what the settings page lists and counts from the stored settings.
 */
import type { HealthSettings } from '../records';

/**
 * 'Tall', a blank line and 'Stunted' split into three lines, of which two are counted. An empty
 * text splits into one empty line and gives 0.
 */
export const optionsIn = (text: string): number => text.split(/\r?\n/).filter((line) => line.trim()).length;

/**
 * The constant type keeps each name literal, so settings[name] is checked against HealthSettings.
 */
export const clinicalFields = [
  { name: 'show_blood_pressure', label: 'Blood pressure', about: 'Systolic / diastolic reading' },
  { name: 'show_vision', label: 'Vision screening', about: 'Left and right eye results' },
  { name: 'show_general_remarks', label: 'General remarks', about: 'Protected school health notes' },
] as const;

/** The figures above the form: what the school has stored, not what is being typed. */
export const summaryOf = (settings: HealthSettings) => [
  { label: 'Clinical fields', value: clinicalFields.filter(({ name }) => settings[name]).length },
  { label: 'Height remarks', value: optionsIn(settings.height_remark_options) },
  { label: 'BMI remarks', value: optionsIn(settings.weight_remark_options) },
  { label: 'Height unit', value: settings.height_input_unit.toUpperCase() },
];
