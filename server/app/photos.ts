import { Reply, type Routes } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import { type Call, pathId } from '../core/request.ts';
import { learnerIdsInReach } from '../directory/reach.ts';
import type { Account } from './accounts.ts';

type Owner = 'student' | 'teacher' | 'parent' | 'account';

export const photoRoutes: Routes = {
  'GET /tavrel/profile/photo': ownPhoto,
  'GET /tavrel/profile/image': ownPhoto,
  'GET /tavrel/students/:id/photo': (call) => {
    const learner = pathId(call);
    if (!learnerIdsInReach(call.db, call.viewer).includes(learner)) throw notFound('No photo.');
    return photo(call, 'student', learner);
  },
  'GET /tavrel/teachers/:id/photo': (call) => photo(call, 'teacher', pathId(call)),
  'GET /tavrel/accounts/:id/photo': (call) => staffPhoto(call, 'account'),
  'GET /family-links/parents/:id/photo': (call) => staffPhoto(call, 'parent'),
};

function ownPhoto(call: Call): Reply {
  return photo(call, ...ownerOf(call.viewer.account));
}

/** Photos of accounts and parents are for the school's staff; others may only see their own. */
function staffPhoto(call: Call, type: Owner): Reply {
  const id = pathId(call);
  const { account, viewerMode } = call.viewer;
  const isOwn = id === (type === 'account' ? account.id : account.parent_id);
  if (viewerMode !== 'staff' && !isOwn) throw notFound('No photo.');
  return photo(call, type, id);
}

function photo({ db }: Call, type: Owner, id: number): Reply {
  const found = db.get<{ media_type: string; bytes: Uint8Array<ArrayBuffer> }>(
    'SELECT media_type, bytes FROM photos WHERE owner_type = ? AND owner_id = ?',
    [type, id],
  );
  if (!found) throw notFound('No photo.');
  return new Reply(found.bytes, 200, found.media_type);
}

/** A person's photo stands under the person's own record, so that all their accounts and lists show the same. */
function ownerOf({ id, student_id, teacher_id, parent_id }: Account): [Owner, number] {
  if (student_id) return ['student', student_id];
  if (teacher_id) return ['teacher', teacher_id];
  return parent_id ? ['parent', parent_id] : ['account', id];
}

export function hasPhoto(db: Database, account: Account): boolean {
  return Boolean(db.get('SELECT 1 FROM photos WHERE owner_type = ? AND owner_id = ?', ownerOf(account)));
}
