/*
 * Draws the button for a quick view, on a phone as an icon alone. Its label names the record, so
 * that the buttons of many rows can be told apart.
 */
import { Eye } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { useMediaQuery } from '@/app/ui/useMediaQuery';

type Props = { of: string; onClick: () => void };

export function QuickViewButton({ of, onClick }: Props) {
  const label = `Quick view of ${of}`;
  if (useMediaQuery('phone')) return <IconButton icon={Eye} label={label} onClick={onClick} />;
  return (
    <Button size="sm" icon={Eye} aria-label={label} onClick={onClick}>
      Quick view
    </Button>
  );
}
