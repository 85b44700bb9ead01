import type { ReactElement, ReactNode } from 'react';
import { officialLetterhead } from './letterhead';
import type { OfficialPaper } from './officialPrint';
import { DocumentTitle, Signature, Signatures } from './pieces';
import style from './SupportReport.css?inline';
import type { Signatory } from './signatoryName';

type Props = {
  schoolName?: string | null;
  title: string;
  subtitle: string;
  /** Three stand side by side; one without a name gets a line to sign on. */
  signatories: { name: Signatory; position: string }[];
  /** Stands in small type at the end. */
  note: string;
  children: ReactNode;
};

/** An official report about learners in the school's care: their health, or what happened to them. */
export function SupportReport({ schoolName, title, subtitle, signatories, note, children }: Props) {
  return (
    <section
      className="support-report"
      data-running-head={[title, subtitle, schoolName].filter(Boolean).join(' · ')}
    >
      {officialLetterhead(schoolName || undefined)}
      <DocumentTitle title={title} subtitle={subtitle} />
      {children}
      <Signatures>
        {signatories.map(({ name, position }, index) => (
          <Signature
            // biome-ignore lint/suspicious/noArrayIndexKey: two may have the same position
            key={index}
            name={name}
            position={position}
            fallback="Signature over printed name"
          />
        ))}
      </Signatures>
      <p className="report-note">{note}</p>
    </section>
  );
}

/** For `printPaper`; `styles` are those of what the report shows besides text and tables. */
export const supportPaper = (
  title: string,
  body: ReactElement,
  { landscape, styles = '' }: Pick<OfficialPaper, 'landscape' | 'styles'> = {},
): OfficialPaper => ({
  title,
  body,
  landscape,
  margin: 12,
  styles: `${style} ${styles}`,
});
