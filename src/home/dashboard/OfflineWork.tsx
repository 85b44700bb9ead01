import { Link } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';

/** The way to the pages that work without a connection, from a start page that doesn't. */
export function OfflineWork() {
  const { access } = useWorkspace();
  const pages = [
    { path: '/attendance', label: 'Daily Attendance', isOpen: true },
    { path: '/class-record', label: 'Tavrel Record', isOpen: access.canViewTavrelRecord },
  ];
  return (
    <div className="dashboard__offline-work">
      {pages
        .filter(({ isOpen }) => isOpen)
        .map(({ path, label }) => (
          <Link key={path} className="button button--secondary button--md" to={path}>
            {label}
          </Link>
        ))}
    </div>
  );
}
