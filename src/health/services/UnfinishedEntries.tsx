import type { Loaded } from '@/app/http/useLoad';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import type { HealthServicesData } from '../records';
import { asEntered, type Changes, enteredIn, withEntries } from './serviceEntries';

type Props = {
  list: HealthServicesData;
  changeList: Loaded<HealthServicesData>['change'];
  changes: Changes;
  setChanges: (change: (now: Changes) => Changes) => void;
};

/** Offers what was entered before and not saved, each at the class and service that it was entered for. */
export function UnfinishedEntries(props: Props) {
  const { selected_category_id, selected_section_id } = props.list;
  const name = `service ${selected_category_id} of section ${selected_section_id}`;
  return <OfList key={name} name={name} {...props} />;
}

function OfList({ name, list: { students }, changeList, changes, setChanges }: Props & { name: string }) {
  const { offer } = useUnfinishedText({
    keepAs: name,
    // Once all is saved, nothing is left to keep.
    text: changes.size > 0 ? { entered: enteredIn(changes, students) } : null,
    goOn({ entered }) {
      setChanges((now) => withEntries(now, students, entered));
      changeList((list) => ({ ...list, students: asEntered(list.students, entered) }));
    },
  });
  return offer;
}
