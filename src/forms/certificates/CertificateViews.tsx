import { TabLinks } from '@/app/ui/TabLinks';

type View = 'attendance' | 'lac' | 'honors';

const addresses: Record<View, string> = {
  attendance: '/certificates/attendance',
  lac: '/certificates/attendance?view=lac',
  honors: '/certificates/honors',
};

type Props = {
  current: View;
  /** The views on offer, by their names. */
  views: Partial<Record<View, string | false>>;
};

/** Leads from one register of certificates to the others. */
export function CertificateViews({ current, views }: Props) {
  const items = (Object.keys(addresses) as View[]).flatMap((view) => {
    const label = views[view];
    return label ? [{ to: addresses[view], label, current: view === current }] : [];
  });
  return <TabLinks label="Certificate type" items={items} />;
}
