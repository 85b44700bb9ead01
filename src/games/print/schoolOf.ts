import type { AuthUser } from '@/app/session/types';

/** The school above a record. */
export const schoolOf = ({ school, school_name }: AuthUser): string =>
  String((school as { school_name?: string } | null | undefined)?.school_name ?? school_name ?? '');
