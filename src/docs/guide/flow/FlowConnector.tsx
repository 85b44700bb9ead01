/*
 * Draws the decorative arrow between two levels, hidden from screen readers.
 */
import { ArrowDown } from 'lucide-react';

export const FlowConnector = () => <ArrowDown className="flow-connector" size={18} aria-hidden />;
