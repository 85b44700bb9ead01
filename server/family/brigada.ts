/*
 * Lists the brigada campaigns of a school year with their totals, and adds new ones. Both handlers
 * take school and year from the viewer and not from the body, so a campaign lands in the year that
 * the caller is looking at. Adding goes through the right to keep records, the fields, the order
 * of the dates and the school year before a row is written, and then names that row in the call's
 * event.
 */
import { campaignStatuses } from '../../src/family/community/choices.ts';
import type { BrigadaCampaign, BrigadaWorkspace } from '../../src/family/community/records.ts';
import type { Routes } from '../core/api.ts';
import { managers, staff } from '../core/callers.ts';
import { invalid } from '../core/errors.ts';
import { date, oneOf, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { communitySections } from './communitySections.ts';
import { requireOwnYear } from './ownYear.ts';
import { keepsOfficers, requireKeeper } from './ptaOfficers.ts';

/**
 * The wrappers sort callers by role. `addCampaign` asks further with `requireKeeper`, so being a
 * manager isn't enough on its own.
 */
export const brigadaRoutes: Routes = {
  'GET /community/brigada': staff(brigadaWorkspace),
  'POST /community/brigada': managers(addCampaign),
};

function brigadaWorkspace(call: Call): BrigadaWorkspace {
  const { db, viewer } = call;
  const records = db.all<BrigadaCampaign>(
    `SELECT id, title, notes, start_date, end_date, coordinator, donations, volunteers, activities, status
     FROM brigada_campaigns WHERE school_id = ? AND school_year_id = ? ORDER BY start_date DESC, id DESC`,
    [viewer.school_id, viewer.school_year_id],
  );
  // Starts from 0, so a year without campaigns shows zeros.
  const sum = (name: 'donations' | 'volunteers' | 'activities') =>
    records.reduce((total, campaign) => total + campaign[name], 0);
  return {
    school_id: viewer.school_id,
    sections: communitySections(call),
    records,
    stats: {
      campaigns: records.length,
      donations: sum('donations'),
      volunteers: sum('volunteers'),
      activities: sum('activities'),
    },
    can_manage: keepsOfficers(call),
  };
}

function addCampaign(call: Call): { id: number } {
  // Stands before the fields are read, so a caller without the right gets that refusal and not a
  // list of field errors.
  requireKeeper(call);
  const { db, viewer } = call;
  // `coordinator_name` is split off because the column is called `coordinator`; the other fields
  // already match their parameters.
  const { coordinator_name, ...campaign } = readFields(call.body, {
    title: text(180),
    start_date: date,
    end_date: date,
    coordinator_name: optional(text(180)),
    status: oneOf(...campaignStatuses.map(({ value }) => value)),
    notes: optional(text(2_000)),
  });
  // Equal dates pass, as a campaign may last a single day.
  if (campaign.end_date < campaign.start_date) {
    throw invalid({ end_date: ['The campaign ends before it starts.'] });
  }
  // Just the start is held against the school year; the end date isn't checked here.
  requireOwnYear(call, 'start_date', campaign.start_date);
  // Donations, volunteers and activities aren't set, so a new row has what the table gives them by
  // default.
  const { id } = db.run(
    `INSERT INTO brigada_campaigns (school_id, school_year_id, title, notes, start_date, end_date, coordinator, status)
     VALUES (:school_id, :school_year_id, :title, :notes, :start_date, :end_date, :coordinator, :status)`,
    {
      ...campaign,
      coordinator: coordinator_name,
      school_id: viewer.school_id,
      school_year_id: viewer.school_year_id,
    },
  );
  // Done after the insert, which is what yields the id.
  Object.assign(call.event, {
    subject: 'brigada_campaigns',
    subject_id: String(id),
    details: campaign.title,
  });
  return { id };
}
