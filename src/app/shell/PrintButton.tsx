/*
 * Draws the icon button that starts `printPage`; its result is dropped, so nothing here waits for
 * it.
 */
import { Printer } from 'lucide-react';
import { printPage } from '@/app/export/printPage';
import { IconButton } from '@/app/ui/IconButton';

export function PrintButton() {
  return (
    <IconButton
      icon={Printer}
      label="Print or save as PDF"
      title="Print or save this page as PDF"
      onClick={() => void printPage()}
    />
  );
}
