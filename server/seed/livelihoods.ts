const livelihoods = [
  ['Rice farmer', 'High school graduate', 'Below ₱10,000'],
  ['Market vendor', 'High school graduate', '₱10,000 to ₱20,000'],
  ['Tricycle driver', 'High school level', 'Below ₱10,000'],
  ['Public school teacher', 'College graduate', '₱20,000 to ₱40,000'],
  ['Homemaker', 'College level', null],
  ['Electrician', 'Vocational course', '₱10,000 to ₱20,000'],
  ['Domestic worker abroad', 'College level', '₱20,000 to ₱40,000'],
] as const;
const barangays = ['Bagong Silang', 'Malinao', 'Poblacion', 'San Isidro', 'Santa Clara'];

/** Where and from what a parent lives. It follows from the numbers alone, so that nobody else's data depends on it. */
export function livelihoodOf(parent: number, eldestChild: number) {
  const [occupation, education_level, monthly_income] =
    livelihoods[parent % livelihoods.length] ?? livelihoods[0];
  const barangay = barangays[eldestChild % barangays.length];
  const address = `${(eldestChild % 89) + 1} Rizal Street, Barangay ${barangay}, Maliwanag, Corvana Esterin`;
  return { occupation, education_level, monthly_income, address };
}
