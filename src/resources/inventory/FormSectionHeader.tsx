/*
 * Renders the heading of a form section with an icon, a title and an optional description. The
 * accepted icon names are the keys of the table, so a new entry there is enough to offer another.
 * The icon is hidden from screen readers.
 */
import { BookOpen, Box, Calendar, Image, Package, UserRound } from 'lucide-react';
import './FormSectionHeader.css';

const libraryFormIcons = {
  book: BookOpen,
  item: Box,
  calendar: Calendar,
  image: Image,
  stock: Package,
  user: UserRound,
};

type Props = { icon?: keyof typeof libraryFormIcons; title: string; description?: string };

/** Opens a group of fields in a long form. */
export function FormSectionHeader({ icon = 'item', title, description }: Props) {
  const Icon = libraryFormIcons[icon];
  return (
    <header className="form-section-header">
      <Icon size={18} aria-hidden />
      <h3>{title}</h3>
      {description && <p>{description}</p>}
    </header>
  );
}
