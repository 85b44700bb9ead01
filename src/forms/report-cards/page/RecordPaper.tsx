/*
 * Picks the sheet that fits the form and the record and shows it in a preview scaled from the
 * sheet's own width. The element inside the preview is the one handed out for printing.
 */
import type { Ref } from 'react';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { PaperPreview } from '@/papers/PaperPreview';
import type { ReportForm } from '../api';
import { isOwnProgress, isSeniorCard } from '../rules/cardKind';
import { Sf9bReportCard, sf9bPageSize } from '../sheets/Sf9bReportCard';
import { sf9PageSize } from '../sheets/Sf9SeniorPage';
import { sf9SheetSize } from '../sheets/Sf9Sheet';
import { Sf9View } from '../sheets/Sf9View';
import { Sf10Sheet, sf10SheetWidth } from '../sheets/Sf10Sheet';
import { type FormRecord, isReportCard } from './formDefinitions';
import './RecordPaper.css';

type Props = {
  form: ReportForm;
  record: FormRecord;
  inDialog?: boolean;
  /** What is printed. */
  paper?: Ref<HTMLDivElement>;
};

function sheetOf(form: ReportForm, record: FormRecord) {
  // The record's kind is tested before the form: what isn't a report card is laid out as sf10, and
  // the type is narrowed for the lines below.
  if (!isReportCard(record)) return { width: sf10SheetWidth, sheet: <Sf10Sheet data={record} /> };
  if (form === 'sf9b') return { width: sf9bPageSize.width, sheet: <Sf9bReportCard data={record} /> };
  // The width must match the layout of the card, as senior cards and the others have different
  // page sizes.
  const width = isSeniorCard(record) ? sf9PageSize.width : sf9SheetSize.width;
  return { width, sheet: <Sf9View data={record} /> };
}

/** A record as its form prints it, fitted to the screen. */
export function RecordPaper({ form, record, inDialog = false, paper }: Props) {
  const isPhone = useMediaQuery('phone');
  const { width, sheet } = sheetOf(form, record);
  // Returned without the preview, so nothing is scaled here and the paper ref stays unset.
  if (form === 'sf9' && isReportCard(record) && isOwnProgress(record)) return sheet;
  return (
    // A whole sheet on a phone or in a dialog is too small to read.
    <PaperPreview paperWidth={width} zoomable={isPhone || inDialog}>
      <div className="record-paper" ref={paper}>
        {sheet}
      </div>
    </PaperPreview>
  );
}
