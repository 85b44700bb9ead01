import { useLastReply } from '@/app/http/useLastReply';
import type { Loaded } from '@/app/http/useLoad';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import type { HealthServicesData } from '../records';
import { asEntered, type Changes, enteredIn, listName, noChanges, withEntries } from './serviceEntries';

type Props = {
  /** What is shown to be filled in; null while there is nothing. */
  list: HealthServicesData | null;
  changeList: Loaded<HealthServicesData>['change'];
  /** What the page holds, by the names of the lists. */
  entered: Readonly<Record<string, Changes>>;
  setChanges: (change: (now: Changes) => Changes) => void;
};

/**
 * Offers what was entered before and not saved, each at the class and service that it was entered for. A list that the
 * page still holds entries of keeps its text while another is shown.
 */
export function UnfinishedEntries({ list, entered, ...props }: Props) {
  const shown = list && listName(list);
  const names = new Set(Object.keys(entered));
  if (shown) names.add(shown);
  return [...names].map((name) => (
    <OfList
      key={name}
      name={name}
      list={name === shown ? list : null}
      changes={entered[name] ?? noChanges}
      {...props}
    />
  ));
}

type ListProps = Omit<Props, 'entered'> & { name: string; changes: Changes };

function OfList({ name, list, changeList, changes, setChanges }: ListProps) {
  const students = useLastReply({ data: list })?.students ?? [];
  const { offer } = useUnfinishedText({
    keepAs: name,
    // Once all is saved, nothing is left to keep.
    text: changes.size > 0 ? { entered: enteredIn(changes, students) } : null,
    goOn({ entered }) {
      setChanges((now) => withEntries(now, students, entered));
      changeList((shown) => ({ ...shown, students: asEntered(shown.students, entered) }));
    },
  });
  return list && offer;
}
