/*
 * Describes the record forms as data: which fields a kind of record has, in what order, and with
 * which control and choices. A field's type either names a plain control or is the key of an
 * option list, and that key is what links a field to its choices. The small helpers build optional
 * and required fields, so that the forms below read like tables. Nothing is drawn or validated
 * here; code that shows a form has to act on type, required and ofStored itself.
 */
import type { Curriculum, DirectoryType } from './records';

/**
 * The key is a plain string that the compiler does not compare with the record types, so a
 * misspelled one still compiles.
 */
export type DirectoryField = {
  /** The record's field that it edits. */
  key: string;
  /**
   * Label and key can point different ways: appointment_status is shown as "Employment status",
   * while employment_status is shown as "Directory record status". Go by the key when tracing a
   * value.
   */
  label: string;
  /** Names the control and, for a choice, where its values come from. */
  type: FieldType;
  required: boolean;
  hint?: string;
  /** Only of a record that exists. */
  ofStored?: boolean;
};

/**
 * The last member adds the key of each option list, so a new list is a field type at once, and
 * removing one makes the fields that use it fail to compile. This works because the lists are
 * checked with satisfies, which keeps their exact keys; a Record<string, OptionList> annotation
 * would let any string pass. The names written out have no list here. Mind the similar pair:
 * sections use 'grades' for grade_level_id, students use 'grade_number' for grade_level.
 */
export type FieldType =
  | 'text'
  | 'date'
  | 'email'
  | 'number'
  | 'textarea'
  | 'grades'
  | 'teachers'
  | 'rooms'
  | 'sections'
  | 'terms'
  | 'education_credentials'
  | 'national_certificates'
  | keyof typeof directoryOptionLists;

export type DirectoryFormConfig = { title: string; singular: string; fields: DirectoryField[] };

/**
 * The value comes first and the label second; code that needs just the values can take the first
 * of each pair.
 */
type OptionList = readonly (readonly [value: string, label: string])[];

/**
 * For choices whose value is also their label: 'Male' becomes ['Male', 'Male']. Rewording such a
 * choice therefore changes the value too, not just what is shown.
 */
const same = (...values: string[]): OptionList => values.map((value) => [value, value] as const);
const ranks = (title: string, last: number) =>
  ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII'].slice(0, last).map((rank) => `${title} ${rank}`);
/**
 * Feeds both the grade_number choices and the coordinator designations, so a grade added here
 * appears in both. The numbers become text there: 7 turns into the value '7' with the label 'Grade
 * 7'.
 */
const grades = [7, 8, 9, 10, 11, 12];

/** The fixed choices of record forms and filters. */
export const directoryOptionLists = {
  curriculum: [
    ['matatag', 'MATATAG Curriculum'],
    ['sshs', 'Strengthened Senior High School'],
    ['k12', 'K-12 Legacy Curriculum'],
  ],
  sex: same('Male', 'Female'),
  room_type: [
    ['classroom', 'Classroom'],
    ['laboratory', 'Laboratory'],
    ['workshop', 'Workshop'],
    ['computer_lab', 'Computer laboratory'],
    ['library', 'Library'],
    ['office', 'Office'],
    ['multipurpose', 'Multipurpose'],
    ['other', 'Other'],
  ],
  enrollment: [
    ['enrolled', 'Enrolled'],
    ['transferred_in', 'Transferred in'],
    ['promoted', 'Promoted'],
    ['retained', 'Retained'],
  ],
  employment_status: [
    ['active', 'Active'],
    ['resigned', 'Resigned'],
    ['retired', 'Retired'],
  ],
  program_pool: [
    ['jhs', 'Junior High School (Grades 7–10)'],
    ['shs', 'Senior High School (Grades 11–12)'],
    ['both', 'Both JHS and SHS'],
  ],
  category: [
    ['core', 'Core'],
    ['applied', 'Applied'],
    ['specialized', 'Specialized'],
    ['learning_area', 'Learning area'],
    ['academic_elective', 'Academic elective'],
    ['techpro_elective', 'TechPro elective'],
  ],
  subject_type: [
    ['core', 'Core'],
    ['applied', 'Applied'],
    ['academic_elective', 'Academic elective'],
    ['academic_elective_field', 'Academic field elective'],
    ['techpro_elective', 'TechPro elective'],
    ['techpro_work_immersion', 'TechPro / work immersion'],
  ],
  grade_number: grades.map((grade) => [String(grade), `Grade ${grade}`] as const),
  highest_education: same('Undergraduate', 'Masters', 'Doctorate'),
  appointment_status: same('Probationary', 'Regular Permanent', 'Contract of Service', 'Job Order'),
  vocational_training: same('Trainers Methodology Course 1', 'Trainers Methodology Course 2'),
  position: same(
    ...ranks('Teacher', 7),
    ...ranks('Master Teacher', 5),
    ...ranks('Head Teacher', 5),
    ...ranks('Principal', 4),
  ),
  designation: same(
    'Class Adviser',
    ...grades.map((grade) => `Grade ${grade} Coordinator`),
    'Grade Level Coordinator',
    'Department Head',
    'Senior High School Coordinator',
    'Subject Teacher',
    'School Principal',
  ),
  subject_area: same(
    'English',
    'Math',
    'Science',
    'Araling Panlipunan',
    'Filipino',
    'Edukasyon sa Pagpapakatao',
    'Technology and Livelihood Education',
    'Technical-Vocational-Livelihood',
    'Music, Arts, Physical Education, and Health',
    'Edukasyong Pantahanan at Pangkabuhayan',
  ),
} satisfies Record<string, OptionList>;

/**
 * The keys are the upper-case codes of Curriculum, whereas the curriculum option list has
 * lower-case values such as 'matatag'; one cannot be used to look up the other unchanged. The
 * titles repeat that list's labels, so a new wording belongs in both places. A code without a
 * title does not compile.
 */
export const curriculumTitles: Record<Curriculum, string> = {
  MATATAG: 'MATATAG Curriculum',
  SSHS: 'Strengthened Senior High School',
  K12: 'K-12 Legacy Curriculum',
};

/**
 * Gives an optional text field unless told otherwise. Extras such as a hint are added by spreading
 * the result into a larger object, as adviser_since does.
 */
const field = (key: string, label: string, type: FieldType = 'text'): DirectoryField => ({
  key,
  label,
  type,
  required: false,
});
/**
 * The spread has to come first: field sets required to false, and the later property wins. A type
 * left out arrives in field as undefined, for which its default of 'text' steps in.
 */
const required = (key: string, label: string, type?: FieldType): DirectoryField => ({
  ...field(key, label, type),
  required: true,
});

/** The form of each kind of record; its fields stand in this order. */
export const directoryEntityFields: Record<DirectoryType, DirectoryFormConfig> = {
  sections: {
    title: 'Sections',
    singular: 'Section',
    fields: [
      required('section_name', 'Section name'),
      required('grade_level_id', 'Grade level', 'grades'),
      field('adviser_id', 'Adviser', 'teachers'),
      {
        ...field('adviser_since', 'Adviser since', 'date'),
        hint: 'Leave it empty for a change as of today. An earlier day also corrects the forms of past months.',
        ofStored: true,
      },
      field('room_id', 'Room', 'rooms'),
    ],
  },
  rooms: {
    title: 'Rooms',
    singular: 'Room',
    fields: [
      required('room_name', 'Room name'),
      field('building', 'Building'),
      field('floor', 'Floor'),
      field('location_name', 'Location'),
      field('room_type', 'Room type', 'room_type'),
      field('capacity', 'Capacity', 'number'),
      field('description', 'Description', 'textarea'),
    ],
  },
  teachers: {
    title: 'Teachers',
    singular: 'Teacher',
    fields: [
      field('employee_id', 'Employee ID'),
      required('lastname', 'Last name'),
      required('firstname', 'First name'),
      field('middlename', 'Middle name'),
      field('suffix', 'Suffix'),
      field('sex', 'Sex', 'sex'),
      field('birthdate', 'Birthdate', 'date'),
      field('civil_status', 'Civil status'),
      field('position', 'Position', 'position'),
      field('subject_area', 'Subject area / department', 'subject_area'),
      field('program_pool', 'Class program pool', 'program_pool'),
      field('designation', 'Designation', 'designation'),
      field('date_hired', 'Date hired', 'date'),
      field('highest_education', 'Highest educational attainment', 'highest_education'),
      field('education_credentials', 'Educational background', 'education_credentials'),
      field('appointment_status', 'Employment status', 'appointment_status'),
      field('vocational_training', 'Vocational training', 'vocational_training'),
      field('national_certificates', 'National certificates', 'national_certificates'),
      field('license_number', 'License number'),
      field('contact_number', 'Contact number'),
      field('email', 'Email', 'email'),
      required('employment_status', 'Directory record status', 'employment_status'),
      field('employment_status_date', 'Status effective date', 'date'),
      field('employment_status_reason', 'Employment status note', 'textarea'),
    ],
  },
  students: {
    title: 'Students',
    singular: 'Student',
    fields: [
      required('lrn', 'LRN'),
      required('lastname', 'Last name'),
      required('firstname', 'First name'),
      field('middlename', 'Middle name'),
      field('suffix', 'Suffix'),
      required('sex', 'Sex', 'sex'),
      required('birthdate', 'Birthdate', 'date'),
      required('grade_level', 'Grade level', 'grade_number'),
      required('section_id', 'Section', 'sections'),
      required('enrollment_status', 'Enrollment status', 'enrollment'),
      field('enrollment_date', 'Enrollment date', 'date'),
      field('contact_number', 'Contact number'),
      field('email', 'Email', 'email'),
    ],
  },
  subjects: {
    title: 'Curriculum Subjects',
    singular: 'Subject',
    fields: [
      required('code', 'Subject code'),
      required('name', 'Subject name'),
      field('grade_level', 'Grade level', 'grade_number'),
      field('category', 'Category', 'category'),
      field('subject_type', 'Subject type', 'subject_type'),
      field('semester', 'Semester / term', 'number'),
      field('offered_terms', 'Offered terms', 'terms'),
      field('units', 'Units', 'number'),
      field('hours_per_week', 'Hours per week', 'number'),
      field('description', 'Description', 'textarea'),
    ],
  },
};
