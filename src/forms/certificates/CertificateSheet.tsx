/*
 * Lays out a decorated certificate from the texts, ornaments and signatories that its caller
 * passes in. The design picks the colours, which reach the stylesheet as custom properties, and a
 * class of its own. The paper size goes to PaperSheet, while the layout keeps the width of one
 * design box for either size. The text block is handed to useFittedText, and the article is marked
 * busy as long as the fitting lasts.
 */
import type { CSSProperties, ReactNode } from 'react';
import { assetUrl } from '@/app/config/addresses';
import { PaperSheet } from '@/papers/PaperSheet';
import {
  type CertificateDesign,
  certificateDesignBox,
  certificateDesigns,
  certificatePaperColor,
  nameSize,
} from './certificateDesigns';
import type { LacSignatory } from './records';
import { useFittedText } from './useFittedText';
import './CertificateSheet.css';

type Props = {
  design: CertificateDesign;
  /** The page that it is printed on. */
  paper: 'a3' | 'a1';
  /** Lies behind the text. */
  decoration: ReactNode;
  /** Stands in each corner. */
  ornament: ReactNode;
  heading: ReactNode;
  /**
   * Without "Certificate of", which already stands above it: "ATTENDANCE" is enough.
   */
  title: string;
  subtitle?: string;
  /**
   * The line above the name.
   */
  presentation: string;
  /**
   * The bearer's name; its font size is worked out from it.
   */
  name: string;
  /** Lines that tell the bearer from others of the same name. */
  identity: (string | null | undefined | false)[];
  /** What it is given for, and when. */
  children: ReactNode;
  /** Who signs, in their order. */
  signatories: readonly LacSignatory[];
  footer: ReactNode;
  /** Stands at the right of the footer. */
  proof: ReactNode;
};

/** The decorated certificate of every kind. */
export function CertificateSheet(props: Props) {
  // This name is the bearer's. The loop over the signatories renames theirs, so the two do not
  // mix.
  const { design, title, subtitle, name } = props;
  // The ref must stay on the text block, and isFitting on the article as aria-busy, so that others
  // can tell when the size is final.
  const { text, isFitting } = useFittedText(10);
  const { ink, accent } = certificateDesigns[design];
  // React's CSSProperties has no custom properties; without the added key type TypeScript would
  // refuse these names. Set on the article, they are inherited by everything inside it.
  const colors: CSSProperties & Record<`--${string}`, string> = {
    '--ink': ink,
    '--accent': accent,
    '--paper-color': certificatePaperColor,
  };

  // The name's size is given in tenths of an em: a nameSize of 24 becomes 2.4em, relative to the
  // text around it. Identity lines serve as their own keys, and signatories are keyed by name and
  // role, so neither list may hold the same entry twice. Empty identity lines are dropped before
  // that.
  return (
    <PaperSheet paper={props.paper} landscape width={certificateDesignBox.width} margin={0}>
      <article
        className={`certificate-sheet certificate-sheet--${design}`}
        style={colors}
        aria-busy={isFitting}
      >
        <div className="certificate-sheet__lines" />
        {props.decoration}
        {['top-left', 'top-right', 'bottom-left', 'bottom-right'].map((corner) => (
          <span key={corner} className={`certificate-sheet__corner certificate-sheet__corner--${corner}`}>
            {props.ornament}
          </span>
        ))}
        <div className="certificate-sheet__text" ref={text}>
          {props.heading}
          <hr />
          <h3>
            <span className="certificate-sheet__kicker">Certificate of</span>
            <span className="certificate-sheet__title">{title}</span>
          </h3>
          {subtitle && <p className="certificate-sheet__subtitle">{subtitle}</p>}
          <p className="certificate-sheet__presentation">{props.presentation}</p>
          <p className="certificate-sheet__name">
            <strong style={{ fontSize: `${nameSize(name) / 10}em` }}>{name}</strong>
          </p>
          <div className="certificate-sheet__identity">
            {props.identity.filter(Boolean).map((line) => (
              <p key={String(line)}>{line}</p>
            ))}
          </div>
          {props.children}
          <div className="certificate-sheet__signatures">
            {props.signatories.map(({ name: signatory, role, signature }) => (
              <div key={`${signatory} ${role}`} className="certificate-sheet__signatory">
                {signature && <img src={assetUrl(signature)} alt="" />}
                <strong>{signatory}</strong>
                <span>{role}</span>
              </div>
            ))}
          </div>
        </div>
        <footer className="certificate-sheet__footer">
          <div>{props.footer}</div>
          <div className="certificate-sheet__proof">{props.proof}</div>
        </footer>
      </article>
    </PaperSheet>
  );
}
