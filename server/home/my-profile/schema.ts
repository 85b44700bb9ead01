/** What people keep in their own profile. */
export const myProfileSchema = `
-- A BMI follows from the height and weight. What is entered again for a day replaces what was there.
CREATE TABLE teacher_measurements (
  id INTEGER PRIMARY KEY,
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  measurement_date TEXT NOT NULL,
  height_cm REAL NOT NULL,
  weight_kg REAL NOT NULL,
  UNIQUE (teacher_id, measurement_date)
);
`;
