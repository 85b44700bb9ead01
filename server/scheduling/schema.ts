/** The weekly class programs, the teaching loads that follow from them, and the school calendar. */
export const schedulingSchema = `
-- A weekly hour of a section in a term has a row for each stretch of days without a change. Attendance and scores hang on
-- its id, so a row is never deleted, and only its days change. What was called off ends before it begins.
CREATE TABLE schedule_entries (
  id INTEGER PRIMARY KEY,
  -- The first row of the class.
  class_id INTEGER REFERENCES schedule_entries(id),
  section_id INTEGER NOT NULL REFERENCES sections(id),
  subject_id INTEGER NOT NULL REFERENCES subjects(id),
  teacher_id INTEGER REFERENCES teachers(id),
  term INTEGER NOT NULL CHECK (term BETWEEN 1 AND 3),
  -- The English weekday name.
  day TEXT NOT NULL,
  -- 24-hour times as HH:MM.
  time_start TEXT NOT NULL,
  time_end TEXT NOT NULL,
  room TEXT,
  -- The first and the last day; empty for those of the term.
  effective_start TEXT,
  effective_end TEXT,
  is_async INTEGER NOT NULL DEFAULT 0,
  weekly_hours REAL,
  async_availability TEXT,
  staffing_marked INTEGER NOT NULL DEFAULT 0,
  -- From this day on attendance asks for its periods; empty for all of its time, as in classes of earlier releases.
  added_on TEXT,
  -- When somebody last planned it; unknown in classes of earlier releases.
  updated_at TEXT
);
CREATE INDEX schedule_entries_by_class ON schedule_entries (class_id);
CREATE TRIGGER class_of_new_entry AFTER INSERT ON schedule_entries WHEN NEW.class_id IS NULL BEGIN
  UPDATE schedule_entries SET class_id = id WHERE id = NEW.id;
END;
-- What was planned for the classes that have been changed; the rows of the others say all.
CREATE TABLE class_plans (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  class_id INTEGER NOT NULL REFERENCES schedule_entries(id),
  -- Empty for the first day of the term.
  first_day TEXT NOT NULL,
  -- Of what is different for some days only.
  last_day TEXT,
  -- JSON: what is another than before.
  changes TEXT NOT NULL,
  -- From the first day on the class doesn't meet.
  is_out INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX class_plans_by_class ON class_plans (class_id);
CREATE INDEX schedule_entries_by_section ON schedule_entries (section_id, term, subject_id, teacher_id);
CREATE INDEX schedule_entries_by_teacher ON schedule_entries (teacher_id, term);
CREATE TABLE teaching_loads (
  id INTEGER PRIMARY KEY,
  section_id INTEGER NOT NULL REFERENCES sections(id),
  subject_id INTEGER NOT NULL REFERENCES subjects(id),
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  UNIQUE (section_id, subject_id, teacher_id)
);
-- Whatever is scheduled with a teacher is a load; its id outlives the schedule, because class records hang on it.
CREATE TRIGGER load_of_new_entry AFTER INSERT ON schedule_entries WHEN NEW.teacher_id IS NOT NULL BEGIN
  INSERT INTO teaching_loads (section_id, subject_id, teacher_id)
  VALUES (NEW.section_id, NEW.subject_id, NEW.teacher_id) ON CONFLICT DO NOTHING;
END;
CREATE TRIGGER load_of_changed_entry AFTER UPDATE OF section_id, subject_id, teacher_id ON schedule_entries
WHEN NEW.teacher_id IS NOT NULL BEGIN
  INSERT INTO teaching_loads (section_id, subject_id, teacher_id)
  VALUES (NEW.section_id, NEW.subject_id, NEW.teacher_id) ON CONFLICT DO NOTHING;
END;
-- A section has one class record of a subject, whoever teaches it: under the id of its first load.
CREATE TABLE class_records (
  id INTEGER PRIMARY KEY,
  section_id INTEGER NOT NULL REFERENCES sections(id),
  subject_id INTEGER NOT NULL REFERENCES subjects(id),
  UNIQUE (section_id, subject_id)
);
CREATE TRIGGER record_of_new_load AFTER INSERT ON teaching_loads BEGIN
  INSERT INTO class_records (id, section_id, subject_id) VALUES (NEW.id, NEW.section_id, NEW.subject_id)
  ON CONFLICT DO NOTHING;
END;
-- Changes that teachers ask for because they concern a colleague.
CREATE TABLE schedule_requests (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  requester_id INTEGER NOT NULL REFERENCES teachers(id),
  reviewer_id INTEGER NOT NULL REFERENCES teachers(id),
  -- The entry to change; none for a new one.
  schedule_id INTEGER REFERENCES schedule_entries(id),
  -- JSON.
  proposal TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'pending' CHECK (status IN ('pending', 'rejected', 'applied')),
  approved INTEGER NOT NULL DEFAULT 0,
  decision_note TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX schedule_requests_by_requester ON schedule_requests (requester_id);
CREATE INDEX schedule_requests_by_reviewer ON schedule_requests (reviewer_id);
-- When a teacher has last said that the own program is right.
CREATE TABLE program_reviews (
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  reviewed_at TEXT NOT NULL,
  PRIMARY KEY (teacher_id, school_year_id)
);
CREATE TABLE calendar_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  event_date TEXT NOT NULL,
  end_date TEXT,
  title TEXT NOT NULL,
  event_type TEXT NOT NULL,
  class_session TEXT NOT NULL,
  notes TEXT NOT NULL DEFAULT '',
  term INTEGER,
  -- A JSON list; empty for the whole school.
  section_ids TEXT NOT NULL DEFAULT '[]',
  read_only INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX calendar_events_by_year ON calendar_events (school_id, school_year_id);
`;
