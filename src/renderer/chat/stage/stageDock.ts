import { createContext, type ReactNode } from 'react';

/** What stands below a stage's content, such as the composer of the chat that it covers. */
export interface StageDock {
  content: ReactNode;
  /** Takes Escape in place of closing, while something of the dock is open. */
  onBack?: (() => void) | undefined;
  /** The stage begins to leave. */
  onClosing?(): void;
}

/** Reaches only the next stage below it, not those that open from there. */
export const StageDockContext = createContext<StageDock | null>(null);
