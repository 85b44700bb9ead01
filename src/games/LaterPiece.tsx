import { type ComponentType, useEffect, useState } from 'react';
import { loadLater } from '@/app/http/loadLater';

type Props = { userId: number; load: () => Promise<ComponentType<{ userId: number }>> };

/** When the first page is there and has been looked at. */
const pause = 2_500;

/** A piece of the workspace that nobody waits for: its file comes once the page is there. */
export function LaterPiece({ userId, load }: Props) {
  const [Piece, setPiece] = useState<ComponentType<{ userId: number }> | null>(null);
  useEffect(() => loadLater(load, (loaded) => setPiece(() => loaded), pause), [load]);
  return Piece && <Piece userId={userId} />;
}
