/*
 * Answers with the choice lists in one reply. Grade levels, tracks, strands and specializations
 * are read without regard to school, while subjects are those of the viewer's school and sections
 * those within the viewer's reach.
 */
import type { DirectoryOptions } from '../../src/directory/records.ts';
import type { Call } from '../core/request.ts';
import { sectionsInReach } from './reach.ts';

/** What record forms offer to choose from. */
export function directoryOptions({ db, viewer }: Call): DirectoryOptions {
  // One capability sets both flags at the end.
  const manages = viewer.capabilities.has('tavrel.master_data.write');
  // The pattern takes 'techpro' itself and any longer type that begins with it.
  const ofSubjects = `SELECT id, code, name FROM subjects
    WHERE school_id = ? AND curriculum = 'sshs' AND subject_type LIKE 'techpro%' AND is_active = 1 ORDER BY name`;
  return {
    grade_levels: db.all('SELECT id, name, level FROM grade_levels ORDER BY level'),
    tracks: db.all('SELECT id, code, name FROM tracks ORDER BY id'),
    strands: db.all('SELECT id, code, name, track_id FROM strands ORDER BY id'),
    specializations: db.all('SELECT id, code, name, strand_id, nc_level FROM specializations ORDER BY name'),
    sshs_specializations: db.all(ofSubjects, [viewer.school_id]),
    sections: sectionsInReach(db, viewer).map(({ id, section_name, grade_level }) => ({
      id,
      section_name,
      grade_level,
    })),
    can_manage_records: manages,
    can_manage_subjects: manages,
  };
}
