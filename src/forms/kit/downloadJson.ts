/*
 * Offers a value for download as JSON, indented by two spaces.
 */
import { downloadFile } from '@/app/export/download';

export function downloadJson(value: unknown, fileName: string): void {
  downloadFile(new Blob([JSON.stringify(value, null, 2)], { type: 'application/json' }), fileName);
}
