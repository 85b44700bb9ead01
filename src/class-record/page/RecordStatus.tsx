import { X } from 'lucide-react';
import { momentText } from '@/app/dates/clock';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { SaveState } from './SaveState';
import type { ClassRecordPageState } from './useClassRecord';

/** Since when the device has kept what is shown; empty while the school answers. */
export function offlineText({ recordCachedAt, loads }: ClassRecordPageState): string {
  if (recordCachedAt) return `Working offline · secured ${momentText(recordCachedAt)}`;
  return loads.cachedAt ? `Offline class records · secured ${momentText(loads.cachedAt)}` : '';
}

/**
 * What the page has to say while someone types: in the free corner above the names, which stays in sight. It moves nothing,
 * and takes neither the focus nor a key.
 */
export function RecordStatus({ page }: { page: ClassRecordPageState }) {
  const { record, recordError, message, dialog, view } = page;
  const canSave = record?.viewer_mode === 'staff' && view === 'term' && record.can_edit;
  const offline = offlineText(page);
  return (
    <div className="record-status" data-print="hide">
      {message?.whileTyping && !dialog && (
        <p role="alert">
          {message.text}
          <IconButton icon={X} size="sm" label="Close message" onClick={() => page.say('')} />
        </p>
      )}
      {record && recordError && (
        <p role="alert">
          {recordError}
          <Button size="sm" onClick={() => void page.reloadRecord()}>
            Try again
          </Button>
        </p>
      )}
      {offline && <p role="status">{offline}</p>}
      <SaveState saving={page.saving} saveButton={canSave ? 'Save scores' : undefined} />
    </div>
  );
}
