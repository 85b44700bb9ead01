/*
 * Lists what the colours and icons of the program cards mean, with a first item that depends on
 * whether cards are coloured by subject or by teacher.
 */
import { BookOpen, Cpu, Layers, type LucideIcon, UserRound } from 'lucide-react';
import { programColors } from '../programColors';
import './ColorKey.css';

const kinds: { label: string; icon: LucideIcon; category: string }[] = [
  { label: 'Applied', icon: Layers, category: 'applied' },
  { label: 'Academic elective', icon: BookOpen, category: 'academic elective' },
  { label: 'TechPro', icon: Cpu, category: 'techpro' },
  { label: 'Specialized', icon: Cpu, category: 'specialized' },
];

export function ColorKey({ teacherView }: { teacherView: boolean }) {
  return (
    <ul className="program-color-key" aria-label="Program color key">
      <li>
        <UserRound aria-hidden />
        {teacherView ? 'Subject color' : 'Teacher color'}
      </li>
      {kinds.map(({ label, icon: Icon, category }) => {
        // The cards get their colours from the same function, so the key follows a change made
        // there. Only the category is passed, as no teacher or subject is involved.
        const { border, text } = programColors({ category });
        return (
          <li key={label} style={{ color: text }}>
            <Icon color={border} aria-hidden />
            {label}
          </li>
        );
      })}
    </ul>
  );
}
