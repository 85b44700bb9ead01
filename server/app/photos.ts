/*
 * Stores and hands out photos and signatures, each as a row of photos that names a kind of owner,
 * the owner's id and the file with the bytes. Saving goes from a route through its checks to
 * keepPhoto, which replaces the former picture; reading goes through the reader's permission to
 * photo. Both find the record behind an account with ownerOf, so that they meet at the same row.
 * Someone without permission to see a picture gets the same 404 as for one that isn't there, so
 * the answer doesn't tell the two apart.
 */
import { mostMegapixels } from '../../src/app/ui/imageSize.ts';
import type { PhotoChange } from '../../src/home/my-profile/records.ts';
import { Reply, type Routes } from '../core/api.ts';
import { megabyte } from '../core/body.ts';
import { classListKeepers, everyone, learners } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { forbidden, notFound } from '../core/errors.ts';
import { oneOf, readFields } from '../core/fields.ts';
import { type CheckedFile, fileReply, keepFile, picture } from '../core/files.ts';
import { type Call, pathId } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { knowsLearner, requireLearner } from '../directory/learnerInReach.ts';
import { editableSections } from '../directory/learners.ts';
import { knowsParent } from '../family/parentRecords.ts';
import { schoolsInReach } from './viewer.ts';

/** A learner has the photo that attendance is compared with, and may have one by the school, which lists show. */
type Owner = 'student' | 'school_photo' | 'teacher' | 'parent' | 'account' | 'signature';

/**
 * The handlers named here are function declarations further down, which exist before this constant
 * is filled. As const arrows they would fail while the module loads.
 */
export const photoRoutes: Routes = {
  'GET /tavrel/profile/photo': everyone(ownPhoto),
  'POST /tavrel/profile/photo': learners({ most: 5 * megabyte, answer: saveSelfie }),
  'GET /tavrel/profile/image': everyone(ownPhoto),
  'POST /tavrel/profile/image': everyone({ most: 5 * megabyte, answer: saveOwnPhoto }),
  'GET /tavrel/profile/signature': everyone((call) => photo(call, 'signature', call.viewer.account.id)),
  'POST /tavrel/profile/signature': everyone({ most: 5 * megabyte, answer: saveSignature }),
  'GET /tavrel/students/:id/photo': everyone((call) => {
    const learner = pathId(call);
    if (!knowsLearner(call, learner)) throw notFound('No photo.');
    // The school's photo goes before the selfie. If there is neither, the lookup of the selfie
    // ends in the 404.
    return photo(call, photoFile(call.db, 'school_photo', learner) ? 'school_photo' : 'student', learner);
  }),
  'POST /tavrel/students/:id/school-photo': classListKeepers({ most: 5 * megabyte, answer: saveSchoolPhoto }),
  'GET /tavrel/teachers/:id/photo': everyone((call) => photoWithinSchool(call, 'teacher')),
  'GET /tavrel/accounts/:id/photo': everyone((call) => photoWithinSchool(call, 'account')),
  'GET /family-links/parents/:id/photo': everyone((call) => {
    const parent = pathId(call);
    if (!knowsParent(call, parent)) throw notFound('No photo.');
    return photo(call, 'parent', parent);
  }),
};

function ownPhoto(call: Call): Reply {
  return photo(call, ...ownerOf(call.viewer.account));
}

function saveOwnPhoto(call: Call): Reply {
  const { now, viewer } = call;
  // Attendance is compared with a learner's photo, so it must come from the camera.
  if (viewer.account.student_id) throw forbidden('Learners take their photo with the camera.');
  keepPhoto(call, ownerOf(viewer.account), sentPhoto(call));
  const data = { profile_photo_ready: true, profile_photo_updated_at: now.toISOString() };
  return new Reply({ message: 'Profile picture saved.', data });
}

const daysBetweenSelfies = 7;

/** Attendance is compared with the learner's photo, so it may not change at will. */
export function selfieChange(taken: string | null, now: Date): PhotoChange {
  // Taken on a Monday at 08:00, a selfie may change from the next Monday at 08:00, that instant
  // included. Without a former selfie, `next` is null and the change is free.
  const next = taken && new Date(Date.parse(taken) + daysBetweenSelfies * 86_400_000);
  if (!next || next <= now) return { can_change: true, next_change_at: null };
  return { can_change: false, next_change_at: next.toISOString() };
}

function saveSelfie(call: Call): Reply {
  const { db, now, viewer, body } = call;
  // This throws on another capture method before a picture is compared or kept.
  readFields(body, { capture_method: oneOf('live_camera') });
  const sent = sentPhoto(call);
  const owner = ownerOf(viewer.account);
  // Sent before, and the reply was lost.
  const isKept = db.get(
    `SELECT 1 FROM photos p JOIN files f ON f.id = p.file_id
     WHERE p.owner_type = ? AND p.owner_id = ? AND f.bytes = ?`,
    [...owner, sent.bytes],
  );
  // A resent picture skips both the wait and the saving. Saved anew, it would get a later date and
  // push the next change back.
  if (!isKept) {
    if (!selfieChange(ownPictures(db, viewer.account).photo, now).can_change) {
      throw forbidden('You can replace your picture once every seven days.');
    }
    keepPhoto(call, owner, sent);
  }
  // Read again, because the date is now that of the new picture, or still the old one if the
  // picture was resent.
  const taken = ownPictures(db, viewer.account).photo;
  const data = {
    profile_photo_ready: true,
    profile_photo_updated_at: taken,
    profile_photo_change: selfieChange(taken, now),
  };
  return new Reply({ message: 'Current profile selfie saved.', data });
}

/** Nobody but its owner gets the picture itself. */
function saveSignature(call: Call): Reply {
  // A photo of a signature on paper comes as the phone took it.
  const { signature } = readFields(call.body, { signature: picture(mostMegapixels) });
  // The key is the account, not the record that ownerOf finds, so two accounts of one person don't
  // share a signature.
  keepPhoto(call, ['signature', call.viewer.account.id], signature);
  return new Reply({ message: 'E-signature saved.', data: { signature_ready: true } });
}

function saveSchoolPhoto(call: Call) {
  const learner = requireLearner(call);
  // Finding the learner isn't enough: the learner's section must be among those that this caller
  // may edit.
  if (!editableSections(call).some(({ id }) => id === learner.section_id)) {
    throw forbidden('Only the adviser and the registrar change this photo.');
  }
  keepPhoto(call, ['school_photo', learner.id], sentPhoto(call));
  return { school_photo_updated_at: call.now.toISOString() };
}

/**
 * The selfie, the own photo and the school's photo all pass through here and so share one limit; a
 * signature is read with its own.
 */
const sentPhoto = ({ body }: Call) => readFields(body, { photo: picture(4) }).photo;

function keepPhoto({ db, now }: Call, owner: [Owner, number], sent: CheckedFile): void {
  // This must come before the insert, after which the row names the new file and the old id is
  // lost.
  const former = photoFile(db, ...owner);
  db.run('INSERT OR REPLACE INTO photos (owner_type, owner_id, file_id, updated_at) VALUES (?, ?, ?, ?)', [
    ...owner,
    keepFile(db, sent, now),
    now.toISOString(),
  ]);
  // By now the owner's row names the new file. Without this step, each replacement would leave the
  // old bytes in files.
  if (former) db.run('DELETE FROM files WHERE id = ?', [former]);
}

/**
 * The table's name goes into the SQL as text, so it comes from this fixed map and not from the
 * request.
 */
const tables = { teacher: 'teachers', account: 'users' };

/** Teachers are known to everyone at their school, accounts to its staff, and both to themselves. */
function photoWithinSchool(call: Call, type: keyof typeof tables): Reply {
  const id = pathId(call);
  const { db, viewer } = call;
  const { account } = viewer;
  // For type teacher the id is compared with the viewer's teacher_id, for type account with the
  // account's own id. Without a teacher_id this is false.
  const isOwn = id === { teacher: account.teacher_id, account: account.id }[type];
  // An unknown id gives undefined, which matches no school, and so ends in the 404 below.
  const school = db.get<{ id: number }>(`SELECT school_id AS id FROM ${tables[type]} WHERE id = ?`, [id])?.id;
  const isOfSchool = schoolsInReach(db, account, viewer).some((one) => one.id === school);
  const mayAsk = type === 'teacher' || viewer.viewerMode === 'staff';
  if (!isOwn && !(isOfSchool && mayAsk)) throw notFound('No photo.');
  const owner = type === 'account' && db.get<Account>('SELECT * FROM users WHERE id = ?', [id]);
  // A learner's account is looked up as an account and not under the learner, so this route
  // doesn't lead to the selfie; that has its own route and check.
  if (!owner || owner.student_id) return photo(call, type, id);
  const [record, person] = ownerOf(owner);
  // Being staff of the same school doesn't open a parent's photo. Without this check, the
  // account's path would show what the parent's path refuses.
  if (record === 'parent' && !knowsParent(call, person)) throw notFound('No photo.');
  return photo(call, record, person);
}

function photo({ db }: Call, type: Owner, id: number): Reply {
  const found = photoFile(db, type, id);
  if (!found) throw notFound('No photo.');
  return fileReply(db, found);
}

function photoFile(db: Database, type: Owner, id: number): number | undefined {
  const where = 'SELECT file_id FROM photos WHERE owner_type = ? AND owner_id = ?';
  return db.get<{ file_id: number }>(where, [type, id])?.file_id;
}

/** A person's photo stands under the person's own record, so that all their accounts and lists show the same. */
function ownerOf({ id, student_id, teacher_id, parent_id }: Account): [Owner, number] {
  // The order decides when several ids are set: teacher_id 7 with parent_id 3 gives teacher 7.
  // With another order, photos already kept under the first record would no longer be found.
  if (student_id) return ['student', student_id];
  if (teacher_id) return ['teacher', teacher_id];
  return parent_id ? ['parent', parent_id] : ['account', id];
}

/** In SQL: whether there is a photo of an account at work. */
export const accountHasPhoto = (user = 'u') =>
  `EXISTS (SELECT 1 FROM photos p WHERE p.owner_type = iif(${user}.teacher_id IS NULL, 'account', 'teacher')
     AND p.owner_id = COALESCE(${user}.teacher_id, ${user}.id))`;

export function hasPhoto(db: Database, account: Account): boolean {
  return photoFile(db, ...ownerOf(account)) !== undefined;
}

/** When the own pictures were taken; null for what isn't there. */
export function ownPictures(db: Database, account: Account) {
  // Gives the time of the last saving as stored text, which selfieChange can parse.
  const takenOf = (type: Owner, id: number) =>
    db.get<{ updated_at: string }>('SELECT updated_at FROM photos WHERE owner_type = ? AND owner_id = ?', [
      type,
      id,
    ])?.updated_at ?? null;
  return { photo: takenOf(...ownerOf(account)), signature: takenOf('signature', account.id) };
}
