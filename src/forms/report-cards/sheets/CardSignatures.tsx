/*
 * Binds names to the two positions that sign a card. Each signature can be placed alone, while
 * CardSignatures sets both from one section, taking the school head from its principal_name.
 */
import { Signature, Signatures } from '@/papers/pieces';
import type { Signatory } from '@/papers/signatoryName';
import type { ReportSection } from '../api';
import { adviserOf } from '../rules/cardNames';

export function AdviserSignature({ section }: { section: ReportSection }) {
  return <Signature name={adviserOf(section)} position="Class Adviser" />;
}

/**
 * Takes the name itself, not the section, so the caller picks the field it comes from.
 */
export function SchoolHeadSignature({ name }: { name: Signatory }) {
  return <Signature name={name} position="School Head" />;
}

type Props = { section: ReportSection };

/** The adviser and the school head, side by side. */
export function CardSignatures({ section }: Props) {
  return (
    <Signatures>
      <AdviserSignature section={section} />
      <SchoolHeadSignature name={section.principal_name} />
    </Signatures>
  );
}
