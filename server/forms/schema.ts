import { certificatesSchema } from './certificatesSchema.ts';

/** What the school adds by hand to its computed forms. */
export const formsSchema = `
CREATE TABLE sf2_remarks (
  section_id INTEGER NOT NULL REFERENCES sections(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  month TEXT NOT NULL,
  -- A removed remark stays without a code, so that an older write can't bring it back.
  reason_code TEXT,
  reason_note TEXT,
  recorded_by INTEGER REFERENCES users(id),
  recorded_at TEXT NOT NULL,
  PRIMARY KEY (section_id, learner_id, month)
);
${certificatesSchema}`;
