import type { Database } from '../../core/database.ts';

type Asked = {
  request_type: 'student' | 'teacher';
  status: 'pending' | 'rejected';
  review_note: string | null;
  password_hash: string;
  school_name: string;
};

/** What someone without an account has last asked for, by the name that they would sign in with. */
export const registrationOf = (db: Database, name: string) =>
  db.get<Asked>(
    `SELECT r.*, c.name AS school_name FROM registration_requests r JOIN schools c ON c.id = r.school_id
     WHERE r.password_hash IS NOT NULL AND r.status <> 'approved'
       AND iif(r.request_type = 'teacher', r.details ->> 'email', r.identifier) = :name COLLATE NOCASE
     ORDER BY r.id DESC LIMIT 1`,
    { name },
  );

/** For whoever knows the password. That of learners is the school's, so a reason isn't told by it. */
export function describeRegistration({ request_type, status, review_note, school_name }: Asked): string {
  if (status === 'pending') {
    return `Your registration waits for approval by ${school_name}. To correct it, register again${request_type === 'teacher' ? ' with the same password' : ''}.`;
  }
  const reason = request_type === 'teacher' && review_note;
  return reason
    ? `${school_name} has declined your registration: ${reason}`
    : `${school_name} has declined your registration. Ask there why, or register again.`;
}
