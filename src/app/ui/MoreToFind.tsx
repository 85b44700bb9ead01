import { Notice } from './Notice';

type Props = {
  /** How many a search has found, and how many the server lists at most. */
  listed: number;
  most: number;
  /** Where several kinds are listed, each has its own first ones. */
  ofEachKind?: boolean;
};

/** Below a list that may have been cut: whoever isn't in it is found by more of the name. */
export const MoreToFind = ({ listed, most, ofEachKind }: Props) =>
  listed >= most && (
    <Notice>
      {`The first ${most}${ofEachKind ? ' of each kind' : ''} are listed. Type more of the name to see the others.`}
    </Notice>
  );
