import type { SeenInput } from './pageInputs.ts';

/** Runs in the bridge's world of each frame below the app's own document. */
declare const tambInput: (text: string) => void;

/** A middle or modified click opens a window of the browser even from a sandbox, so the content has no say in it. */
function withhold(event: MouseEvent): void {
  const { button, ctrlKey, shiftKey, altKey, metaKey } = event;
  if (button !== 1 && !(button === 0 && (ctrlKey || shiftKey || altKey || metaKey))) return;
  event.preventDefault();
  const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
  if (event.isTrusted && link?.href)
    tambInput(JSON.stringify({ kind: 'link', url: link.href } satisfies SeenInput));
}

for (const kind of ['click', 'auxclick'] as const) addEventListener(kind, withhold, true);
