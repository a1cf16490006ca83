import { createContext } from 'react';
import type { ParsedTable } from './parseMarkdownTable.ts';

/** A table card puts its parsed table around the prose of that table's text. */
export const SizedTableContext = createContext<ParsedTable | null>(null);
