import { createContext } from 'react';
import type { AgentRow } from '../client/roster/agentRow.ts';
import { useRequiredContext } from '../platform/ui-kit/state/requiredContext.ts';
import type { LibraryItem } from './items.ts';

export interface RowPin {
  isPinned: boolean;
  toggle(): void;
}

/** What all rows of one library share. */
export interface LibraryScope {
  agent: AgentRow;
  nowMs: number;
  /** The keys of items that have just come. */
  entering: ReadonlySet<string>;
  /** Null for what can't be pinned. */
  pinOf(item: LibraryItem): RowPin | null;
  /** Opens what has a view inside the app. `invoker` gets the focus back. */
  open(item: LibraryItem, invoker: HTMLElement): void;
  /** Opens a page's share dialog beside its row. */
  share(item: LibraryItem): void;
}

export const LibraryContext = createContext<LibraryScope | null>(null);

export const useLibraryScope = () =>
  useRequiredContext(LibraryContext, 'A row of the library', 'LibraryContext');
