/*
 * Binds the anecdotal addresses to their handlers and wraps each in a check of who may call it.
 * That check concerns the caller's rights in general; whether one record may be changed is settled
 * in the handler, as changeRecord does with requireChangeable.
 */
import type { Routes } from '../../core/api.ts';
import { holders } from '../../core/callers.ts';
import { manilaDate } from '../../core/clock.ts';
import { lasting } from '../../core/lasting.ts';
import { isNoMore, removable } from '../../core/undoable.ts';
import { readers } from './access.ts';
import { attendanceAlert } from './attendanceAlerts.ts';
import { options } from './options.ts';
import { recordDetail, register } from './register.ts';
import { changeRecord, evidencePreview, reportRecord } from './saveRecord.ts';
import { acknowledge, archive, endorse, setStatus } from './workflow.ts';

/**
 * The same two rights that reportableSections looks for, so whoever passes here can still find no
 * class to report on.
 */
const reporters = holders('anecdotal.create', 'anecdotal.manage');
const answering = holders('anecdotal.receive', 'anecdotal.manage');

/**
 * Given to `lasting` with the handler, since the options change with the day: their terms are
 * picked by it.
 */
const today = ({ now }: { now: Date }) => ({ today: manilaDate(now) });

export const anecdotalRoutes: Routes = {
  'GET /anecdotal/dashboard': readers(lasting('anecdotal', register, today)),
  'GET /anecdotal/options': readers(lasting('anecdotal options', options, today)),
  'GET /anecdotal/records/:id': readers(recordDetail),
  'POST /anecdotal/evidence-preview': reporters(evidencePreview),
  'POST /anecdotal/records': removable(
    reporters(reportRecord),
    isNoMore('anecdotal_records', 'archived_at IS NULL'),
  ),
  'PUT /anecdotal/records/:id': reporters(changeRecord),
  'DELETE /anecdotal/records/:id': reporters(archive),
  'POST /anecdotal/records/:id/acknowledge': answering(acknowledge),
  'POST /anecdotal/records/:id/endorse': answering(endorse),
  'PUT /anecdotal/records/:id/status': answering(setStatus),
  'GET /tavrel/attendance-alerts/:id': readers(attendanceAlert),
};
