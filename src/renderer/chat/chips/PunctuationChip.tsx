import type { ReactNode } from 'react';
import './inlineChips.css';

/** Keeps a chip and the punctuation after it on one line. */
export const PunctuationChip = ({ chip, punctuation }: { chip: ReactNode; punctuation: string }) => (
  <span className="tamb-punctuation-chip" data-bound={punctuation !== '' || undefined}>
    <span>{chip}</span>
    {punctuation}
  </span>
);
