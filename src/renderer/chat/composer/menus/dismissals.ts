import type { Node } from '@tiptap/pm/model';

type Cause = 'no-results' | 'escape-key';

export interface SuggestionDismissals {
  trackActive(anchor: number, doc: Node): void;
  /** Has to be called after each change of the document. */
  trackDocument(doc: Node): void;
  /** True when the menu must stay closed. */
  trackResults(query: string, hasResults: boolean): boolean;
  markEscapeDismissal(): void;
  handleExit(): void;
  allowAt(anchor: number): boolean;
}

/**
 * Remembers where a menu was closed, so that the next key doesn't open it again. An anchor is the position of a
 * trigger character. Escape holds until that character goes; a query of several words that found nothing holds
 * until text is deleted. The memory belongs to one document: make a new one for another.
 */
export function createSuggestionDismissals(trigger: string): SuggestionDismissals {
  let dismissed: { anchor: number; cause: Cause } | null = null;
  let exitCause: Cause | null = null;
  let activeAnchor: number | null = null;
  let lastSize = 0;

  return {
    trackActive(anchor, doc) {
      activeAnchor = anchor;
      lastSize = doc.content.size;
    },
    trackDocument(doc) {
      const { size } = doc.content;
      const hasShrunk = size < lastSize;
      lastSize = size;
      if (!dismissed) return;
      const { anchor, cause } = dismissed;
      const isTriggerGone = anchor >= size || doc.textBetween(anchor, anchor + 1) !== trigger;
      if (isTriggerGone || (hasShrunk && cause === 'no-results')) dismissed = null;
    },
    trackResults(query, hasResults) {
      if (activeAnchor === null) return false;
      if (activeAnchor === dismissed?.anchor) return true;
      if (hasResults || !query.includes(' ')) return false;
      exitCause = 'no-results';
      dismissed = { anchor: activeAnchor, cause: exitCause };
      return true;
    },
    markEscapeDismissal() {
      exitCause = 'escape-key';
    },
    handleExit() {
      if (exitCause === 'escape-key' && activeAnchor !== null)
        dismissed = { anchor: activeAnchor, cause: exitCause };
      else if (exitCause === null && dismissed?.anchor === activeAnchor) dismissed = null;
      exitCause = null;
      activeAnchor = null;
    },
    allowAt(anchor) {
      if (dismissed?.anchor !== anchor) dismissed = null;
      return dismissed === null;
    },
  };
}
