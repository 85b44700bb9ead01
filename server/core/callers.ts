import type { Handler, NamedRoute, Upload } from './api.ts';
import type { Call } from './request.ts';
import type { Capability, Flag, Standing } from './viewer.ts';

/** Who may call a route. With its answer they make a line of a `Routes` table: `'GET /tavrel/rooms': staff(listRooms)`. */
export type Callers = {
  (answer: Handler<Call> | Upload): NamedRoute;
  label: string;
  include(viewer: Standing): boolean;
};

/**
 * What can be said of an account before its request is looked at. Whose class or child a record belongs to is for the
 * handler to check.
 */
export function callers(label: string, include: Callers['include']): Callers {
  const named: Callers = Object.assign((answer: Handler<Call> | Upload) => ({ callers: named, answer }), {
    label,
    include,
  });
  return named;
}

/** For what is done over and over while a game runs. */
export const inPlay = (route: NamedRoute): NamedRoute => ({ ...route, isPlay: true });

export const everyone = callers('everyone signed in', () => true);
export const staff = callers('staff', ({ viewerMode }) => viewerMode === 'staff');
export const learners = callers('learners', ({ viewerMode }) => viewerMode === 'student');
export const parents = callers('parents', ({ viewerMode }) => viewerMode === 'family');

/** Whoever holds one of these rights. */
export const holders = (...rights: (Flag | Capability)[]): Callers =>
  callers(rights.join(' or '), ({ flags, capabilities }) =>
    rights.some((right) => flags.has(right as Flag) || capabilities.has(right)),
  );

export const anyOf = (...groups: Callers[]): Callers =>
  callers(groups.map(({ label }) => label).join(' or '), (viewer) =>
    groups.some(({ include }) => include(viewer)),
  );

/** Learners and parents: what they read is about themselves or their children. */
export const families = anyOf(learners, parents);

export const managers = holders('governance.manage');
export const recordKeepers = holders('tavrel.master_data.write');
export const staffKeepers = anyOf(managers, recordKeepers);
export const classListKeepers = anyOf(holders('tavrel.section_enrollment.write'), recordKeepers);
export const encoders = holders('tavrel.encode');
/** Whoever takes attendance; of the learners only beadles do. */
export const recorders = anyOf(learners, encoders, managers);
export const auditReaders = holders('view_audit_logs', 'inventory.audit');
export const paymentReaders = holders('view_payments');
export const lenders = holders('inventory.borrowing.release_return');
export const inventoryReaders = holders('inventory.read', 'inventory.write');
/** Lenders, and custodians for what is asked of their own places and items. */
export const deskKeepers = holders('inventory.borrowing.release_return', 'inventory.assigned.lend');
export const itemReaders = holders('inventory.read', 'inventory.write', 'inventory.assigned.lend');
export const certificateIssuers = callers(
  'staff with view_certificates and view_sf2',
  ({ viewerMode, flags }) =>
    viewerMode === 'staff' && flags.has('view_certificates') && flags.has('view_sf2'),
);
/** Those who work with the personal data of learners, and the families themselves. */
export const detailKeepers = anyOf(families, holders('view_sf9', 'import_sf1'));
