import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { useLocation } from 'react-router';
import { buildAccess } from '@/app/access/buildAccess';
import { isTeachingUser } from '@/app/access/roles';
import type { SchoolContext } from '@/app/access/types';
import { PaperOriginContext } from '@/app/export/paperOriginContext';
import { SyncStatusChip } from '@/app/offline/SyncStatusChip';
import { copyIdentity, scopeIdentity } from '@/app/offline/snapshotIdentity';
import type { AuthUser } from '@/app/session/types';
import { MessageModal } from '@/app/ui/MessageModal';
import { SkipButton } from '@/app/ui/SkipButton';
import { StatePanel } from '@/app/ui/StatePanel';
import { announceMarks } from '@/attendance/announceMarks';
import { LocationPermissionPrompt } from '@/attendance/LocationPermissionPrompt';
import { SelfAttendancePrompt } from '@/attendance/SelfAttendancePrompt';
import { ChessChallengeNotice } from '@/games/ChessChallengeNotice';
import { GameLauncherDialog } from '@/games/GameLauncherDialog';
import { ScrabbleChallengeNotice } from '@/games/ScrabbleChallengeNotice';
import { UnsentMoves } from '@/games/UnsentMoves';
import { TeacherProgramReview } from '@/scheduling/TeacherProgramReview';
import { AccountButton } from './AccountButton';
import { BirthdayGreeting } from './BirthdayGreeting';
import { visibleMenu } from './featureVisible';
import { NotificationBell } from './NotificationBell';
import { OtherYearLine } from './OtherYearLine';
import { PaperOrigin } from './PaperOrigin';
import { PrintButton } from './PrintButton';
import { ProfileDialog } from './ProfileDialog';
import { documentTitle, pageTitle } from './pageTitles';
import { RoutedPage } from './RoutedPage';
import { ScopeSelectors } from './ScopeSelectors';
import { Search } from './Search';
import { Sidebar } from './Sidebar';
import { currentAccess, schoolLine } from './shellTexts';
import { TopBar } from './TopBar';
import { UnreadWatch } from './UnreadWatch';
import { useFocusOnNewPage } from './useFocusOnNewPage';
import { usePendingRoute } from './usePendingRoute';
import type { ScopeSwitch } from './useScopeSwitch';
import { useSidebar } from './useSidebar';
import { useYearOfLink } from './useYearOfLink';
import { WorkspaceTabs } from './WorkspaceTabs';
import './WorkspaceFrame.css';

type Props = { user: AuthUser; context: SchoolContext; scopeSwitch: ScopeSwitch; content?: ReactNode };

/** The workspace around a page: menu, top bar, and the prompts and dialogs that may come up anywhere. */
export function WorkspaceFrame({ user, context, scopeSwitch, content }: Props) {
  const { pathname, search } = useLocation();
  const access = useMemo(() => buildAccess(user, context), [user, context]);
  const menu = useMemo(() => visibleMenu(access, user), [access, user]);
  const sidebar = useSidebar();
  const [unread, setUnread] = useState(0);
  const [profileOpen, setProfileOpen] = useState(false);
  usePendingRoute();
  const awaitsYear = useYearOfLink(context, scopeSwitch);
  const main = useFocusOnNewPage(pathname, search);

  useEffect(announceMarks, []);

  useEffect(() => {
    document.title = documentTitle(pathname);
  }, [pathname]);

  const selectors = <ScopeSelectors context={context} scopeSwitch={scopeSwitch} />;
  const drawerTools = (
    <>
      {selectors}
      <PrintButton />
    </>
  );

  return (
    <PaperOriginContext value={<PaperOrigin context={context} />}>
      <div className="workspace">
        <SkipButton onSkip={() => main.current?.focus()}>Skip to content</SkipButton>
        <UnreadWatch onCount={setUnread} />
        <ScrabbleChallengeNotice userId={user.id} />
        <ChessChallengeNotice userId={user.id} />
        <GameLauncherDialog userId={user.id} />
        <UnsentMoves userId={user.id} />
        <BirthdayGreeting user={user} />
        {sidebar.drawerOpen && (
          <button
            type="button"
            className="workspace__scrim"
            aria-label="Close navigation"
            onClick={sidebar.close}
          />
        )}
        {sidebar.shown && (
          <Sidebar
            menu={menu}
            unread={unread}
            access={currentAccess(context, user)}
            drawer={sidebar.drawerOpen}
            onClose={sidebar.close}
            tools={!sidebar.wide && drawerTools}
          />
        )}
        <div className="workspace__column" inert={sidebar.drawerOpen}>
          <TopBar title={pageTitle(pathname)} school={schoolLine(context)} sidebar={sidebar}>
            {/* Before all other tools: when it comes, none of them moves. */}
            <SelfAttendancePrompt key={copyIdentity(context)} access={access} />
            {sidebar.wide && selectors}
            <SyncStatusChip isStaff={access.isStaff} />
            <NotificationBell unread={unread} />
            {sidebar.wide && <PrintButton />}
            <AccountButton
              user={user}
              context={context}
              access={access}
              onOpen={() => setProfileOpen(true)}
            />
          </TopBar>
          <LocationPermissionPrompt userId={user.id} required={access.isStudent || access.isBeadle} />
          <OtherYearLine context={context} access={access} scopeSwitch={scopeSwitch} />
          <WorkspaceTabs access={access} />
          <main id="main-content" tabIndex={-1} ref={main}>
            {content ?? (awaitsYear ? <StatePanel /> : <RoutedPage context={context} access={access} />)}
          </main>
        </div>
        <ProfileDialog userId={user.id} open={profileOpen} onClose={() => setProfileOpen(false)} />
        {access.isStaff && isTeachingUser(user) && context.school_year?.is_current !== false && (
          <TeacherProgramReview key={scopeIdentity(context)} autoOpen userId={user.id} />
        )}
        <Search context={context} menu={menu} />
        <MessageModal
          message={scopeSwitch.error}
          eyebrow="School and school year"
          title="Your selection could not be opened"
          onClose={scopeSwitch.dismissError}
        />
      </div>
    </PaperOriginContext>
  );
}
