import { SquareCheck } from 'lucide-react';
import { Link } from 'react-router';

/** What most people open the start page for. */
export const AttendanceLink = () => (
  <Link className="button button--primary" to="/attendance">
    <SquareCheck size={17} aria-hidden />
    Daily attendance
  </Link>
);
