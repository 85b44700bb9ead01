import type { Choice } from '@/app/ui/ChoiceField';
import type { selfBorrowFormDefaults } from '../../inventory/formDefaults';
import type { SelfBorrowItem, SelfBorrowSchedule, SignatoryChoice } from '../records';

export type SelfBorrowForm = typeof selfBorrowFormDefaults;

/** Whether the learner has typed anything: the class is chosen beforehand. */
export const isBegun = ({
  item_label,
  purpose,
  equipment_number,
  serial_number,
  item_description,
}: SelfBorrowForm) => [item_label, purpose, equipment_number, serial_number, item_description].some(Boolean);

/** Another item or class has other people to sign for it. */
const suggestedSignatory = { signatory_choice: 'subject_teacher' } as const;

/** What is typed that names no item leaves the details as they are. */
export function selectSelfBorrowItem(
  form: SelfBorrowForm,
  label: string,
  items: readonly SelfBorrowItem[],
): SelfBorrowForm {
  const item = items.find(({ option_label }) => option_label === label);
  const chosen = {
    item_label: label,
    item_id: item?.id ?? null,
    custodian_user_id: item?.custodian_user_id ?? null,
    custodian_name: item?.custodian_name ?? '',
  };
  const details = item && {
    equipment_number: item.property_number || item.code || '',
    serial_number: item.serial_number ?? '',
    item_description: item.description ?? '',
  };
  return { ...form, ...chosen, ...details, ...suggestedSignatory };
}

export const selectSchedule = (form: SelfBorrowForm, key: string): SelfBorrowForm =>
  form.schedule_key === key ? form : { ...form, schedule_key: key, ...suggestedSignatory };

/** Keeps the chosen class while it is one of today's; else the next one to come. */
export function settledSchedule(schedules: readonly SelfBorrowSchedule[], chosen: string): string {
  const settled =
    schedules.find(({ key }) => key === chosen) ??
    schedules.find(({ can_request }) => can_request) ??
    schedules.find(({ is_current }) => is_current) ??
    schedules[0];
  return settled?.key ?? '';
}

const separately = 'Choose both only when the subject teacher and custodian are different people.';
const sameTeacher =
  'The subject teacher is also this item’s custodian, so only one signature line will be printed.';

/** Who may sign for the item, and why. */
export function signatories(
  { custodian_user_id, custodian_name }: SelfBorrowForm,
  schedule: SelfBorrowSchedule | undefined,
): { choices: Choice<SignatoryChoice>[]; hint: string } {
  const teacher = schedule?.teacher_name || 'Subject teacher';
  const choices: Choice<SignatoryChoice>[] = [{ value: 'subject_teacher', label: `${teacher} · suggested` }];
  if (!custodian_user_id) return { choices, hint: separately };
  if (custodian_user_id === schedule?.teacher_user_id) return { choices, hint: sameTeacher };
  choices.push(
    { value: 'custodian', label: `${custodian_name || 'Workshop / laboratory custodian'} only` },
    { value: 'both', label: `Subject teacher + ${custodian_name || 'custodian'}` },
  );
  return { choices, hint: separately };
}
