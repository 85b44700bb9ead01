/*
 * Draws the player's rack, the buttons that act on the turn, and a live line about the words being
 * laid. The three parts share no props except the drag handler; each reads the store through
 * selectors and sends changes back through the draft and submit functions. A rack tile can be
 * tapped or dragged, and a tap means selecting for the board or, in exchange mode, choosing for
 * the exchange. The score on the Play button and the words in the live line come from the same
 * draftCheck, so they agree.
 */
import { ArrowLeftRight, Pause, Play, Shuffle, SkipForward, Undo2 } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { blank, scrabbleTileValues } from '../../rules/scrabble/tiles';
import { canPause, pauseGame } from '../guard/pauses';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { myRack } from '../state';
import { draftCheck, shownRack, shuffleRack, tapRackTile } from './draft';
import { exchangeTiles, pass, playDraft } from './submit';
import { bagCount, canAct, isRackUsable } from './turn';
import type { TileDrag } from './useTileDrag';
import './Tray.css';

/** The rack, and what ends a turn. */
export function Tray({ drag }: { drag: TileDrag }) {
  return (
    <section className="scrabble-tray" aria-label="Your rack">
      <Rack drag={drag} />
      <TurnControls />
      <LiveWords />
    </section>
  );
}

function Rack({ drag }: { drag: TileDrag }) {
  const scrabble = useScrabble();
  const game = useScrabbleState((state) => state.game);
  const rackOrder = useScrabbleState((state) => state.rackOrder);
  const draft = useScrabbleState((state) => state.draft);
  const selected = useScrabbleState((state) => state.selectedTile);
  const exchange = useScrabbleState((state) => state.exchange);
  if (!game) return null;
  const rack = myRack(game);
  // This is wider than canAct: the rack can be rearranged and a tile selected while another player
  // has the turn. Laying a tile is checked separately in layTile.
  const isUsable = isRackUsable({ game });
  return (
    <div className="scrabble-rack">
      {shownRack({ game, rackOrder }).map((place) => {
        // A place is the tile's index in the rack as dealt, not its position on screen. Key,
        // data-rack, draft and exchange all use it, so rearranging doesn't change which tile they
        // mean. If the shown order is [2, 0, 1], the first button shows rack[2] and carries
        // data-rack 2.
        const tile = rack[place] ?? '';
        const value = scrabbleTileValues[tile] ?? 0;
        // Places are compared, not letters: with two E tiles, laying one leaves the other usable.
        const isLaid = !exchange && draft.some(({ rack_index }) => rack_index === place);
        const what = exchange
          ? 'Select for exchange.'
          : 'Drag to rearrange the rack or place it on the board.';
        return (
          <button
            key={place}
            type="button"
            className="scrabble-tile"
            data-rack={place}
            aria-label={`${tile === blank ? 'Blank' : tile} tile, ${value} points. ${what}`}
            aria-pressed={exchange ? exchange.includes(place) : selected === place}
            disabled={!isUsable || isLaid}
            onClick={() => !drag.isClickOfDrag() && tapRackTile(scrabble, place)}
            onPointerDown={(event) => isUsable && !isLaid && drag.press(event, { rack: place })}
          >
            {tile === blank ? '□' : tile}
            <sub>{value}</sub>
          </button>
        );
      })}
    </div>
  );
}

function TurnControls() {
  const scrabble = useScrabble();
  const busy = useScrabbleState((state) => state.busy);
  // canAct looks at the game and the turn but not at a write under way, so busy has to be added
  // here.
  const mayAct = useScrabbleState(canAct) && !busy;
  const isUsable = useScrabbleState(isRackUsable);
  const mayPause = useScrabbleState(canPause);
  const bag = useScrabbleState(bagCount);
  const exchange = useScrabbleState((state) => state.exchange);
  const laid = useScrabbleState((state) => state.draft.length);
  const isHolding = useScrabbleState((state) => state.selectedTile !== null);
  // Null means that the draft may not be played, while 0 would be a score. That is why the button
  // compares with null instead of testing for truth.
  const points = useScrabbleState((state) => draftCheck(state).result?.points ?? null);
  const chosen = exchange?.length ?? 0;
  const clear = () => scrabble.emptyHand();

  return (
    <div className="scrabble-controls">
      <Button
        size="sm"
        icon={Shuffle}
        disabled={!isUsable || busy || laid > 0}
        onClick={() => shuffleRack(scrabble)}
      >
        Shuffle
      </Button>
      <Button
        size="sm"
        variant="primary"
        icon={Play}
        aria-label={points === null ? 'Play word' : `Play word for ${points} points`}
        disabled={!mayAct || points === null || exchange !== null}
        onClick={() => void playDraft(scrabble)}
      >
        Play{points !== null && ` +${points}`}
      </Button>
      <Button
        size="sm"
        icon={Undo2}
        aria-label={exchange ? 'Cancel exchange' : 'Clear draft'}
        disabled={!mayAct || (laid === 0 && !isHolding && !exchange)}
        onClick={clear}
      >
        {exchange ? 'Cancel' : 'Clear'}
      </Button>
      <Button
        size="sm"
        icon={ArrowLeftRight}
        aria-label={exchange ? 'Confirm tile exchange' : 'Choose tiles to exchange'}
        title={exchange ? `Exchange ${counted(chosen, 'selected tile')}` : 'Exchange tiles'}
        disabled={!mayAct || bag === 0 || (exchange !== null && chosen === 0)}
        onClick={() => {
          // An empty array is truthy, so exchange mode is on from the first press, even with
          // nothing chosen. The same button then confirms, and stays disabled while chosen is 0.
          if (exchange) void exchangeTiles(scrabble);
          else {
            // Cancel leaves exchange mode through this same call, so it has to come before the
            // empty list is set; the other way round the mode would close at once. It also takes
            // laid tiles off the board, so a draft and an exchange don't exist side by side.
            clear();
            scrabble.set({ exchange: [] });
          }
        }}
      >
        {exchange ? `Exchange ${chosen} selected` : 'Exchange'}
      </Button>
      <Button
        size="sm"
        icon={SkipForward}
        disabled={!mayAct || exchange !== null}
        onClick={() => void pass(scrabble)}
      >
        Pass
      </Button>
      <Button
        size="sm"
        icon={Pause}
        aria-label="Pause game for one minute"
        title={mayPause ? 'Use your one pause' : 'Pause already used'}
        disabled={!mayPause || busy}
        onClick={() => void pauseGame(scrabble)}
      >
        Pause
      </Button>
    </div>
  );
}

/** What the tiles on the board spell and score, while they are being laid. */
function LiveWords() {
  // draftCheck hands back the same object until game, draft or word list changes, so this selector
  // gives a stable reference and other changes in the store cause no new drawing.
  const check = useScrabbleState((state) => (state.draft.length > 0 ? draftCheck(state) : null));
  const isExchanging = useScrabbleState((state) => state.exchange !== null);
  if (!check) {
    return (
      <p className="scrabble-hint">
        {isExchanging
          ? 'Select tiles in your rack, then confirm Exchange. Replacements are drawn randomly from the bag.'
          : 'Drag rack tiles left or right to arrange them. Drag a tile to the board to play it, or drag a placed tile back to the rack.'}
      </p>
    );
  }
  const { words, result } = check;
  // Without a result this compares undefined with 7 and is false. The bonus line only explains the
  // points; nothing is added to them here.
  const isBingo = result?.tiles_used === 7;
  return (
    <div className="scrabble-live" role="status" data-valid={result !== null}>
      {words.length === 0 && <span>Complete a connected word.</span>}
      {words.map(({ word, valid, cells }) => (
        <span key={cells.join()} data-valid={valid}>
          {word} {valid ? '✓' : 'Not in word list'}
        </span>
      ))}
      {result && (
        <strong>
          Move +{result.points}
          {isBingo && ' · includes +50 seven tile bonus'}
        </strong>
      )}
      {isBingo && <span>★ Seven tiles played · +50 bonus points</span>}
    </div>
  );
}
