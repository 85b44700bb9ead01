/*
 * Draws a medal and, unless it is a draw, confetti whose places and delays are fixed once, so that
 * a new render doesn't shuffle them.
 */
import { Award } from 'lucide-react';
import './CelebrationArt.css';

/**
 * 37 and 100 share no factor, so the places 0%, 37%, 74%, 11% and so on all differ, as their use
 * for keys demands.
 */
const confetti = Array.from({ length: 24 }, (_, piece) => ({
  left: `${(piece * 37) % 100}%`,
  animationDelay: `${(piece % 8) * 0.12}s`,
}));

/** A medal, and confetti for whoever has won. */
export const CelebrationArt = ({ draw = false }: { draw?: boolean }) => (
  <div className="celebration" aria-hidden="true">
    {!draw && confetti.map((style) => <span key={style.left} className="celebration__piece" style={style} />)}
    <Award className="celebration__medal" size={72} strokeWidth={1.5} />
  </div>
);
