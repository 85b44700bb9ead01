/** The offices that every elected body of the school has; some add their own. */
export const usualOffices = [
  'president',
  'vice_president',
  'secretary',
  'treasurer',
  'auditor',
  'public_information_officer',
];
