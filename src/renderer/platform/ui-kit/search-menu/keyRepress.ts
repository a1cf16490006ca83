const repeatedBy: Record<string, string> = {
  ArrowDown: 'ArrowDown',
  ArrowUp: 'ArrowUp',
  Home: 'ArrowDown',
  End: 'ArrowUp',
};

/** Presses a key again when it has led to a row that nobody can use. */
export interface KeyRepress {
  noteKeyDown(event: KeyboardEvent): void;
  /** The highlight has come to a row that should be passed over. */
  passOver(index: number): void;
  /** To be called once the highlight is drawn. Long lists draw the next row only then. */
  afterCommit(): void;
}

export function createKeyRepress(requestCommit: () => void): KeyRepress {
  let press: { key: string; target: EventTarget; landed: Set<number> } | null = null;
  let isDue = false;
  let isOwn = false;

  return {
    noteKeyDown({ key, target, ctrlKey, metaKey, altKey, shiftKey }) {
      if (isOwn) return;
      const again = repeatedBy[key];
      const isPlain = !ctrlKey && !metaKey && !altKey && !shiftKey;
      press = again && target && isPlain ? { key: again, target, landed: new Set() } : null;
    },
    passOver(index) {
      if (!press) return;
      if (press.landed.has(index)) {
        // The highlight has gone round once, so no row can be used.
        press = null;
        return;
      }
      press.landed.add(index);
      isDue = true;
      requestCommit();
    },
    afterCommit() {
      if (!isDue) return;
      isDue = false;
      queueMicrotask(() => {
        if (!press) return;
        isOwn = true;
        const { key, target } = press;
        target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
        isOwn = false;
      });
    },
  };
}
