/*
 * Shows a card with the rules of the chosen game, for players to read. The text is fixed and isn't
 * derived from the code that applies the rules, so a change to time limits, scoring or captures
 * has to be made here as well.
 */
import { buildConfig } from '@/app/config/config';
import { Card } from '@/app/ui/Card';
import type { DamaKind } from './api';
import { titles } from './texts';

/**
 * Any kind other than 'dama' gets the Damath text. The link below it appears only when the build
 * configuration has an address for it; otherwise the card ends with the last paragraph.
 */
export function DamaGuide({ kind }: { kind: DamaKind }) {
  return (
    <Card title={`${titles[kind]} rules & guide`}>
      {kind === 'dama' ? (
        <>
          <p>
            Move diagonally forward and capture diagonally in either direction. Take the most captures
            available. A king moves along an open diagonal. You win by capturing every opposing piece, or when
            your opponent has no legal move.
          </p>
          <p>This Filipino Dama variant uses backward captures and flying kings.</p>
        </>
      ) : (
        <>
          <p>
            Move diagonally and capture the most pieces possible. Landing on an operation square scores from
            both numbered chips. Kings travel along diagonals. The highest final score wins.
          </p>
          <p>
            A game lasts 20 minutes, with one minute for an ordinary turn; compulsory captures have no limit.
            Play with whole numbers or integers. A capture scores with the operation of the square on which
            you land, a king doubles it, and the chips that survive add their value at the end.
          </p>
          <p>
            At this school, a capture goes on as long as it can, and the longest one available comes first.
            Scores are rounded to two decimal places.
          </p>
          {buildConfig.damathRules && (
            <a href={buildConfig.damathRules} target="_blank" rel="noreferrer">
              Morvad Damath rules
            </a>
          )}
        </>
      )}
    </Card>
  );
}
