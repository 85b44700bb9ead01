import { createPortal } from 'react-dom';
import { now } from '@/app/dates/clock';
import { printPage } from '@/app/export/printPage';
import { officialLetterhead } from '@/papers/letterhead';
import './PrintedGameRecord.css';

type PrintedMove = { player: string; move: string; detail: string };

type Props = {
  title: string;
  school?: string;
  /** The room's code, or what a practice game is called; without it there is no record. */
  room?: string;
  players: readonly string[];
  status?: string;
  result?: string;
  rows: readonly PrintedMove[];
  date?: string;
};

const printedAt = new Intl.DateTimeFormat('en-PH', { dateStyle: 'long', timeStyle: 'short' });

/** The record of the game on the screen, for paper alone: it stands in the page unseen until it is printed. */
export function PrintedGameRecord({ title, school, room, players, status, result, rows, date }: Props) {
  if (!room) return null;
  const facts = [
    ['Room / match', room],
    ['Date printed', date || printedAt.format(now())],
    ['Players', players.join(' versus ') || 'Practice match'],
    ['Status / result', result || status || 'In progress'],
  ];
  return createPortal(
    <section className="printed-game" aria-label={`${title} game report`}>
      {officialLetterhead(school || 'Nimbra School Records')}
      <h1>{title.toUpperCase()} GAME RECORD</h1>
      <p>Official match history</p>
      <dl>
        {facts.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <h2>{title === 'Scrabble' ? 'Word history' : 'Move record'}</h2>
      <table>
        <thead>
          <tr>
            {['No.', 'Player', 'Move / word', 'Detail'].map((heading) => (
              <th key={heading} scope="col">
                {heading}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(({ player, move, detail }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a move is known by its place
            <tr key={index}>
              <td>{index + 1}</td>
              <td>{player}</td>
              <td>{move}</td>
              <td>{detail}</td>
            </tr>
          ))}
          {rows.length === 0 && (
            <tr>
              <td colSpan={4}>No moves recorded yet.</td>
            </tr>
          )}
        </tbody>
      </table>
      <footer>
        Generated from Nimbra School Records · {title} · {room}
      </footer>
    </section>,
    document.body,
  );
}

const printing = 'printing-game-report';

/** Prints the record alone. */
export async function printGameRecord(): Promise<void> {
  const sheet = document.createElement('style');
  sheet.textContent = '@page { size: A4 portrait; margin: 15mm; }';
  document.head.append(sheet);
  document.body.classList.add(printing);
  const undo = () => {
    sheet.remove();
    document.body.classList.remove(printing);
    window.removeEventListener('afterprint', undo);
  };
  window.addEventListener('afterprint', undo);
  await printPage();
  // Some browsers never say that they have finished.
  setTimeout(undo, 30_000);
}
