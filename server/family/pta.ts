/*
 * Answers the community page in one reply and joins its routes with those for meetings,
 * attendance, officers and brigada. The workspace reads the meetings and the chart once and
 * derives its counts from these same lists, so the numbers agree with the rows beside them. The
 * viewer's rights are worked out once too and passed on to the step that shapes each meeting.
 */
import type { PtaWorkspace } from '../../src/family/community/records.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import { brigadaRoutes } from './brigada.ts';
import { communitySections } from './communitySections.ts';
import { ptaAttendanceRoutes } from './ptaAttendance.ts';
import { ptaChart } from './ptaChart.ts';
import { meetingFor, meetingRights, ptaMeetingRoutes, visibleMeetings } from './ptaMeetings.ts';
import { keepsOfficers, officersOn, ptaOfficerRoutes } from './ptaOfficers.ts';

export const familyRoutes: Routes = {
  'GET /community/pta': everyone(ptaWorkspace),
  ...ptaMeetingRoutes,
  ...ptaAttendanceRoutes,
  ...ptaOfficerRoutes,
  ...brigadaRoutes,
};

function ptaWorkspace(call: Call): PtaWorkspace {
  const { viewer } = call;
  const meetings = visibleMeetings(call);
  const chart = ptaChart(call);
  const officers = officersOn(chart);
  // Whoever keeps all meetings has an empty `own`; that is why `can_create` asks for either, and
  // `meeting_sections` is null for them, not an empty list.
  const rights = meetingRights(call);
  const today = manilaDate(call.now);
  // A meeting of today still counts as upcoming: of five meetings with one today and one tomorrow,
  // two are ahead and three are past.
  const ahead = meetings.filter(({ date }) => date >= today).length;
  return {
    school_id: viewer.school_id,
    sections: communitySections(call),
    records: meetings.map(meetingFor(call, rights)),
    stats: {
      upcoming_meetings: ahead,
      past_meetings: meetings.length - ahead,
      gpta_officers: officers.filter(({ type }) => type === 'gpta').length,
      hrpta_presidents: officers.filter(({ type }) => type === 'hrpta').length,
    },
    officers,
    pta_chart: chart,
    can_create: rights.everywhere || rights.own.length > 0,
    meeting_sections: rights.everywhere ? null : rights.own,
    can_manage_officers: keepsOfficers(call),
    can_self_attend: viewer.viewerMode === 'family',
  };
}
