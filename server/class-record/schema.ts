/**
 * What class records hold: weights, items, scores and released grades. `load_id` is the id of the record. Of earlier releases,
 * in which each teacher had a record, what didn't count beside the released grades stands under another load until their term
 * is reopened.
 */
export const classRecordSchema = `
CREATE INDEX teaching_loads_by_teacher ON teaching_loads (teacher_id, subject_id);
-- Weights that the teacher has set for a term; without a row the recommended ones hold.
CREATE TABLE load_weights (
  load_id INTEGER NOT NULL REFERENCES teaching_loads(id),
  period INTEGER NOT NULL,
  written_work REAL NOT NULL,
  performance_task REAL NOT NULL,
  quarterly_exam REAL NOT NULL,
  recorded_at TEXT NOT NULL,
  PRIMARY KEY (load_id, period)
);
-- Whether learners, families and the adviser see the grades of a term before they are final.
CREATE TABLE load_settings (
  load_id INTEGER NOT NULL REFERENCES teaching_loads(id),
  -- Earlier releases had one setting for all terms: the update gives each its own.
  period INTEGER NOT NULL DEFAULT 0,
  show_partial_grades INTEGER NOT NULL,
  PRIMARY KEY (load_id, period)
);
-- The released grades keep the weights and the policy, as JSON, by which they were computed.
CREATE TABLE finalized_terms (
  load_id INTEGER NOT NULL REFERENCES teaching_loads(id),
  period INTEGER NOT NULL,
  weights TEXT NOT NULL,
  policy TEXT NOT NULL,
  -- The grades by learner, as JSON: working them out again for a whole school would take seconds.
  grades TEXT NOT NULL DEFAULT '{}',
  -- By learner, as JSON: what counted here from the class that they had left within the term.
  brought_scores TEXT NOT NULL DEFAULT '{}',
  -- By learner, as JSON: grades that follow from another teacher's scores, released while each had a record.
  earlier_grades TEXT NOT NULL DEFAULT '{}',
  finalized_at TEXT NOT NULL,
  PRIMARY KEY (load_id, period)
);
-- The grades that a reopened term had, until it is finalized again.
CREATE TABLE withdrawn_grades (
  load_id INTEGER NOT NULL REFERENCES teaching_loads(id),
  period INTEGER NOT NULL,
  grades TEXT NOT NULL,
  PRIMARY KEY (load_id, period)
);
-- The number of an assessment, which is the same in all class records that share it.
CREATE TABLE assessment_numbers (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  -- Of a copy from earlier releases, the one that it was united with: devices may still send scores for it.
  united_with INTEGER REFERENCES assessment_numbers(id) ON DELETE CASCADE
);
CREATE INDEX united_assessments ON assessment_numbers (united_with) WHERE united_with IS NOT NULL;
-- An assessment as it stands in one class record. Another one that shares it may have another title or highest score.
CREATE TABLE grade_items (
  id INTEGER REFERENCES assessment_numbers(id),
  load_id INTEGER NOT NULL REFERENCES teaching_loads(id),
  period INTEGER NOT NULL,
  component TEXT NOT NULL,
  source_type TEXT NOT NULL DEFAULT 'manual',
  -- A shared one was added to the records of all subsections that its teacher had in this subject.
  item_scope TEXT NOT NULL DEFAULT 'subsection',
  exam_type TEXT,
  -- The online examination whose results were imported into it.
  exam_id INTEGER REFERENCES exams(id),
  title TEXT NOT NULL,
  description TEXT,
  highest_possible_score REAL NOT NULL,
  date_given TEXT,
  time_given TEXT,
  attendance_end_date TEXT,
  attendance_range_type TEXT,
  attendance_schedule_id INTEGER REFERENCES schedule_entries(id),
  -- The last day whose meeting is in the highest possible score of an attendance item.
  attendance_counted_to TEXT,
  -- The days of all these meetings, as a JSON list; not kept from the start.
  attendance_days TEXT,
  assignment_mode TEXT NOT NULL DEFAULT 'individual',
  group_size_limit INTEGER,
  -- JSON lists.
  assignment_groups TEXT NOT NULL DEFAULT '[]',
  rubric_criteria TEXT NOT NULL DEFAULT '[]',
  allow_individual_grading INTEGER NOT NULL DEFAULT 0,
  recorded_at TEXT NOT NULL,
  UNIQUE (id, load_id)
);
CREATE INDEX grade_items_by_load ON grade_items (load_id, period);
CREATE TRIGGER number_of_new_item AFTER INSERT ON grade_items BEGIN
  INSERT INTO assessment_numbers (id) VALUES (NEW.id) ON CONFLICT DO NOTHING;
  UPDATE grade_items SET id = last_insert_rowid() WHERE rowid = NEW.rowid AND id IS NULL;
END;
CREATE TRIGGER assessment_without_item AFTER DELETE ON grade_items
WHEN NOT EXISTS (SELECT 1 FROM grade_items WHERE id = OLD.id) BEGIN
  DELETE FROM assessment_numbers WHERE id = OLD.id;
END;
-- A learner has one score of an assessment, in whichever of its class records it was entered.
CREATE TABLE grade_scores (
  item_id INTEGER NOT NULL REFERENCES assessment_numbers(id) ON DELETE CASCADE,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  -- A score that was cleared stays as a row without one, so that an older write can't bring it back.
  score REAL,
  -- Of a shared assessment the one under which it was given, and of an attendance item that of who wasn't in the class for
  -- all that it counts; else the item's own holds.
  highest_possible_score REAL,
  -- Points by criterion, as JSON.
  rubric_scores TEXT,
  -- 1 as long as it is what an examination has brought, 0 once it was typed. Earlier releases didn't note that.
  is_imported INTEGER,
  recorded_at TEXT NOT NULL,
  PRIMARY KEY (item_id, learner_id)
) WITHOUT ROWID;
`;
