import {
  Activity,
  Award,
  Bell,
  Book,
  BookOpen,
  Box,
  CalendarDays,
  ChartColumn,
  CircleUserRound,
  Clock,
  Database,
  FileText,
  GitBranch,
  Heart,
  House,
  Info,
  LayoutGrid,
  Mail,
  MapPin,
  Package,
  PhilippinePeso,
  Repeat,
  RotateCcw,
  Settings,
  Shield,
  SquareCheck,
  UserCheck,
  Users,
} from 'lucide-react';
import type { ComponentType } from 'react';
import {
  ChessGameIcon,
  DamaGameIcon,
  DamathGameIcon,
  GeneralsGameIcon,
  ScrabbleGameIcon,
} from '@/games/GameIcons';

export type MenuIcon = ComponentType<{ size?: number | string }>;

/** An exact item is highlighted on its own page only; without a feature key everyone sees the item. */
export type MenuItem = [path: string, label: string, icon: MenuIcon, exact?: boolean, featureKey?: string];

export type MenuGroup = { label: string; items: MenuItem[] };

export const menuGroups: MenuGroup[] = [
  {
    label: 'Teaching & Attendance',
    items: [
      ['/', 'Overview', House, true],
      ['/class-record', 'Tavrel Record', BookOpen, false, 'tavrel_record'],
      ['/exams', 'Quillet Courses & Assessments', Award, false, 'exams'],
      ['/class-program', 'Class & Teacher Program', CalendarDays],
      ['/attendance', 'Daily Attendance', SquareCheck],
      ['/attendance/beadles', 'Section Beadles', UserCheck, false, 'beadles'],
      ['/attendance/calendar', 'School Calendar', CalendarDays],
    ],
  },
  {
    label: 'Games',
    items: [
      ['/games/scrabble', 'Scrabble', ScrabbleGameIcon],
      ['/games/chess', 'Chess', ChessGameIcon],
      ['/games/generals', 'Game of the Generals', GeneralsGameIcon],
      ['/games/battle-generals', 'Battle of the Generals', GeneralsGameIcon],
      ['/games/dama', 'Dama', DamaGameIcon],
      ['/games/damath', 'Damath', DamathGameIcon],
    ],
  },
  {
    label: 'Evidence & Decisions',
    items: [
      ['/data-quality', 'Data Quality Center', SquareCheck, false, 'statistics'],
      ['/data-freshness', 'Data Freshness Center', Clock, false, 'staff_only'],
      ['/attendance/provenance', 'Attendance Provenance', Database, false, 'staff_only'],
      ['/reconciliation', 'Reconciliation Workspace', GitBranch, false, 'staff_only'],
      ['/synchronization', 'Synchronization Center', RotateCcw, false, 'staff_only'],
      ['/interventions', 'Decision & Intervention Log', FileText, false, 'statistics'],
    ],
  },
  {
    label: 'Official Reports',
    items: [
      ['/attendance/sf2', 'SF2 Attendance Report', FileText, false, 'sf2'],
      ['/reports/sf4', 'SF4 Monthly Consolidation', FileText, false, 'sf4'],
      ['/reports/sf3', 'SF3 Books Issued', FileText, false, 'sf3'],
      ['/reports/sf9', 'SF9 Report Card', FileText, false, 'sf9'],
      ['/reports/sf9b', 'SF9B Report Card (Division Template)', FileText, false, 'school_forms'],
      ['/reports/sf10', 'SF10 Permanent Record', FileText, false, 'school_forms'],
      ['/certificates/attendance', 'Certificates', Award, false, 'certificates'],
    ],
  },
  {
    label: 'Learning Resources',
    items: [
      ['/library', 'Library Inventory', Book, false, 'library_staff'],
      ['/library/assignments', 'Textbook Assignments', BookOpen, false, 'library_staff'],
      ['/library/borrowing', 'Borrowing & Returns', RotateCcw, false, 'library_borrowing'],
    ],
  },
  {
    label: 'Assets & Inventory',
    items: [
      ['/inventory/dashboard', 'Inventory Dashboard', Box, false, 'inventory_dashboard'],
      ['/inventory/items', 'Inventory Items', Package, false, 'inventory_items'],
      ['/inventory/locations', 'Locations & Custodians', MapPin, false, 'inventory_assigned'],
      ['/inventory/transactions', 'Borrowing & Transactions', Repeat, false, 'inventory'],
      ['/borrowing/requests', 'Borrowing Requests', FileText, false, 'inventory_borrowing'],
      ['/borrowing/releases', 'Item Releases', SquareCheck, false, 'inventory_borrowing'],
      ['/borrowing/returns', 'Item Returns', RotateCcw, false, 'inventory_borrowing'],
      ['/inventory/reports', 'Inventory Reports', ChartColumn, false, 'inventory_reports'],
    ],
  },
  {
    label: 'Planning & Data',
    items: [
      ['/statistics', 'Population Statistics', ChartColumn, false, 'statistics'],
      ['/enrollment', 'Enrollment', Users, false, 'enrollment'],
      ['/enrollment/import-sf1', 'Import SF1', FileText, false, 'sf1_import'],
      ['/tracking/year-over-year', 'Year-over-Year Tracking', ChartColumn, false, 'year_over_year'],
    ],
  },
  {
    label: 'Learner Support',
    items: [
      ['/anecdotal', 'Anecdotal Records', FileText, false, 'anecdotal'],
      ['/learner-support', 'Learner Support Monitoring', Activity, false, 'staff_only'],
      ['/payments', 'Class Payments', PhilippinePeso, false, 'payments'],
      ['/pta', 'PTA Management', Users],
      ['/brigada', 'Brigada Eskwela', Heart, false, 'staff_only'],
    ],
  },
  {
    label: 'Family & Health',
    items: [
      ['/family/children', 'My Children', Users, false, 'family_self'],
      ['/parents', 'Family Directory & Tree', Users, false, 'family'],
      ['/health', 'Learner Health Records', Heart, true, 'health'],
      ['/health/statistics', 'Health Statistics & Reports', ChartColumn, false, 'health_stats'],
      ['/health/services', 'Health Services', Activity, false, 'health_services'],
      ['/health/medicines', 'Medicines', Package, false, 'health_manage'],
      ['/health/settings', 'Health Settings', Settings, false, 'health_manage'],
    ],
  },
  {
    label: 'School Directory',
    items: [
      ['/sections', 'Sections', LayoutGrid, false, 'student_governance'],
      ['/rooms', 'Rooms', MapPin, false, 'school_records'],
      ['/teachers', 'Teachers', UserCheck],
      ['/students', 'Students', Users, false, 'student_governance'],
      ['/school-organization', 'School Organization', GitBranch, false, 'student_governance'],
    ],
  },
  {
    label: 'Curriculum',
    items: [
      ['/curriculum/matatag', 'MATATAG', Book, false, 'staff_only'],
      ['/curriculum/sshs', 'Strengthened SHS', Book, false, 'staff_only'],
      ['/curriculum/k12', 'K-12 Legacy', Book, false, 'staff_only'],
    ],
  },
  {
    label: 'Research & Framework',
    items: [
      ['/framework-demonstration', 'Framework Demonstration', GitBranch, false, 'staff_only'],
      ['/research-evaluation', 'Research Evaluation', ChartColumn, false, 'audit'],
      ['/ai-readiness', 'AI & ML Readiness', Shield, false, 'audit'],
      ['/documentation/flowchart', 'System Flow Explorer', GitBranch, false, 'system_documentation'],
    ],
  },
  {
    label: 'Account, Settings & Security',
    items: [
      ['/settings/profile', 'My Profile', CircleUserRound],
      ['/settings/attendance-security', 'Camera & Geofencing', Shield, false, 'attendance_security'],
      ['/audit-logs', 'Audit Logs', Shield, false, 'audit'],
      ['/settings/accounts', 'Account Management', Users, false, 'accounts'],
      ['/settings/email', 'SMTP & Email Theme', Mail, false, 'settings'],
    ],
  },
  {
    label: 'Help & Compliance',
    items: [
      ['/issuances', 'Morvad Issuances', FileText, false, 'issuances'],
      ['/notifications', 'Notifications', Bell],
      ['/update-alerts', 'Update Alerts', Bell],
      ['/documentation', 'Documentation', FileText],
      ['/legal', 'Morvad Orders & Legal', Shield],
      ['/privacy', 'Data Privacy', Shield],
      ['/about', 'About', Info],
    ],
  },
];
