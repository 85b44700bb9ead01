import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';

type Props = {
  hasFailed: boolean;
  /** Where the way out leads. */
  back: string;
  onLeave: () => void;
};

/** In place of a board that isn't here yet, or never will be. */
export const AwaitedMatch = ({ hasFailed, back, onLeave }: Props) =>
  hasFailed ? (
    <div>
      <Button onClick={onLeave}>← {back}</Button>
    </div>
  ) : (
    <StatePanel type="loading" />
  );
