/** What a meeting is of. */
export const associations = [
  { value: 'gpta', label: 'GPTA' },
  { value: 'hrpta', label: 'HRPTA' },
  { value: 'glpta', label: 'GLPTA' },
  { value: 'classroom', label: 'Classroom' },
] as const;

/** What someone is to the learner for whom they came, without being on the family's record. */
export const walkInRelationships = [
  { value: 'grandfather', label: 'Grandfather' },
  { value: 'grandmother', label: 'Grandmother' },
  { value: 'aunt', label: 'Aunt' },
  { value: 'uncle', label: 'Uncle' },
  { value: 'sibling', label: 'Adult sibling' },
  { value: 'foster_parent', label: 'Foster parent' },
  { value: 'legal_guardian', label: 'Legal guardian' },
  { value: 'other', label: 'Other — specify' },
] as const;

/** Of a search for officers; whoever isn't among them is found by more of the name. */
export const mostCandidates = 40;

export const campaignStatuses = [
  { value: 'draft', label: 'Draft' },
  { value: 'active', label: 'Active' },
  { value: 'completed', label: 'Completed' },
] as const;
