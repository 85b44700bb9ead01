import { Notice } from '@/app/ui/Notice';
import type { ClassRecordPageState } from '../useClassRecord';

/** Why a dialog's own save or check has failed. */
export function DialogMessage({ page }: { page: ClassRecordPageState }) {
  return page.message && <Notice tone="danger">{page.message.text}</Notice>;
}
