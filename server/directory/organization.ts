import type { Call } from '../core/request.ts';

/** The school whose organization is asked for. Nobody can draw up a chart of its staff yet. */
export function schoolOrganization({ db, viewer }: Call) {
  const { school_id, school_year_id } = viewer;
  return {
    charts: { staffing: null },
    school: db.get('SELECT id, name FROM schools WHERE id = ?', [school_id]) ?? null,
    school_year: db.get('SELECT id, label FROM school_years WHERE id = ?', [school_year_id]),
    school_year_id,
    detail_access: false,
  };
}
