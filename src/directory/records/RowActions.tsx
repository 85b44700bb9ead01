import {
  ArrowRightLeft,
  Info,
  KeyRound,
  Link2,
  type LucideIcon,
  Pencil,
  ScrollText,
  TextCursorInput,
  Trash2,
} from 'lucide-react';
import { useWorkspace } from '@/app/shell/workspace';
import { IconButton } from '@/app/ui/IconButton';
import { RowActionsMenu } from '@/app/ui/table/RowActionsMenu';
import type { DirectoryRecords, DirectoryType, Learner, Subject } from '../records';
import type { DirectoryKind } from './kinds';
import type { SectionRow } from './sectionFamilies';
import type { RecordActions } from './useRecordActions';

type Props<Type extends DirectoryType> = {
  kind: DirectoryKind<Type>;
  record: DirectoryRecords[Type];
  canManage: boolean;
  actions: RecordActions<Type>;
};

type Action = { icon: LucideIcon; title: string; label: string; shown: boolean; run: () => void };

/** What this user may do with a record. */
export function RowActions<Type extends DirectoryType>({ kind, record, canManage, actions }: Props<Type>) {
  const { access } = useWorkspace();
  const { type } = kind;
  const [name] = kind.texts(record);
  const learner = record as Learner;
  const isRecord = !(record as unknown as SectionRow).isVirtual;
  const canEditLearner = type === 'students' && Boolean(learner.can_edit);
  const show = (dialog: 'password' | 'movement' | 'rename' | 'governance' | 'lms') => () =>
    actions.show({ dialog, record });

  const offered: Action[] = [
    {
      icon: KeyRound,
      title: 'Reset student password',
      label: `Reset password for ${name}`,
      shown: canEditLearner && learner.account_active !== null && learner.account_active !== undefined,
      run: show('password'),
    },
    {
      icon: Info,
      title: 'Open section details',
      label: `Open ${name} details`,
      shown: type === 'sections',
      run: () => actions.show({ dialog: 'details', record }),
    },
    {
      icon: ArrowRightLeft,
      title: 'Set attendance dates, transfer, or dropout',
      label: `Set attendance dates for ${name}`,
      // Advisers see more learners than those whose class list they keep.
      shown:
        type === 'students' &&
        Boolean(learner.section_id) &&
        access.canManageSectionEnrollment &&
        learner.can_edit !== false,
      run: show('movement'),
    },
    {
      icon: TextCursorInput,
      title: 'Rename student',
      label: `Rename ${name}`,
      shown: canEditLearner || (type === 'students' && canManage),
      run: show('rename'),
    },
    {
      icon: Link2,
      title: (record as Subject).lms_integration_enabled ? 'View LMS connection' : 'Add LMS integration',
      label: (record as Subject).lms_integration_enabled
        ? `View LMS connection for ${name}`
        : `Add LMS integration to ${name}`,
      shown: type === 'subjects' && canManage,
      run: show('lms'),
    },
    {
      icon: Pencil,
      title: 'Edit details',
      label: `Edit details for ${name}`,
      shown: isRecord && (canManage || canEditLearner),
      run: () => actions.show({ dialog: 'form', record }),
    },
    {
      icon: ScrollText,
      title: 'Manage teacher governance',
      label: `Manage governance for ${name}`,
      shown: type === 'teachers' && access.canManageGovernance,
      run: show('governance'),
    },
    {
      icon: Trash2,
      title: `Delete ${kind.singular.toLowerCase()}`,
      label: `Delete ${name}`,
      shown: isRecord && canManage,
      run: () => void actions.remove(record),
    },
  ];
  const shown = offered.filter((action) => action.shown);
  if (shown.length === 0) return null;
  return (
    <RowActionsMenu name={name}>
      {shown.map(({ icon, title, label, run }) => (
        <IconButton
          key={label}
          icon={icon}
          label={label}
          title={title}
          disabled={actions.busy !== null}
          onClick={run}
        />
      ))}
    </RowActionsMenu>
  );
}
