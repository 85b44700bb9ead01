import { type ComponentType, useEffect, useState } from 'react';

type Props = { userId: number; load: () => Promise<ComponentType<{ userId: number }>> };

/** When the first page is there and has been looked at. */
const pause = 2_500;

/** A piece of the workspace that nobody waits for: its file comes once the page is there, or another time. */
export function LaterPiece({ userId, load }: Props) {
  const [Piece, setPiece] = useState<ComponentType<{ userId: number }> | null>(null);
  useEffect(() => {
    let isGone = false;
    const timer = setTimeout(async () => {
      const loaded = await load().catch(() => null);
      if (!isGone && loaded) setPiece(() => loaded);
    }, pause);
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
  }, [load]);
  return Piece && <Piece userId={userId} />;
}
