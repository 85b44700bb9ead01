/*
 * A search field for learners, whose text is kept by the caller.
 */
import { SearchBox } from '@/app/ui/SearchBox';

type Props = { value: string; onChange: (text: string) => void };

export const LearnerSearch = (props: Props) => (
  <SearchBox label="Search" placeholder="Learner or LRN" {...props} />
);
