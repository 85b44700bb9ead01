import type { PtaMeeting, PtaWorkspace } from '../../src/family/api.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import type { Call } from '../core/request.ts';
import { ptaChart } from './ptaChart.ts';

export const familyRoutes: Routes = { 'GET /community/pta': everyone(ptaWorkspace) };

/** The association's meetings concern everyone at the school. */
function ptaWorkspace(call: Call): PtaWorkspace {
  const { db, viewer } = call;
  const records = db.all<PtaMeeting>(
    `SELECT id, date, time, title, type, venue FROM pta_meetings
     WHERE school_id = ? AND school_year_id = ? ORDER BY date, time, id`,
    [viewer.school_id, viewer.school_year_id],
  );
  return { records, pta_chart: ptaChart(call) };
}
