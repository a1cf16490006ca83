import type { SeenInput } from './pageInputs.ts';

/** Runs in the bridge's world of each app page. */
declare const tambInput: (text: string) => void;

/** The browser would open a window for the link, and show it for a moment before the host could close it. */
function takeLink(event: MouseEvent): void {
  // The other buttons come as "auxclick" too, and follow no link.
  if (event.button > 1) return;
  const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
  const wantsWindow = link?.target === '_blank' || event.button === 1 || event.ctrlKey || event.shiftKey;
  // In a text that is being written, the browser follows no links either.
  if (!event.isTrusted || event.defaultPrevented || !link?.href || link.isContentEditable || !wantsWindow)
    return;
  event.preventDefault();
  tambInput(JSON.stringify({ kind: 'link', url: link.href } satisfies SeenInput));
}

for (const kind of ['click', 'auxclick'] as const)
  addEventListener(
    kind,
    // The page's own handlers come first, and may have made something else of the click.
    () => addEventListener(kind, takeLink, { once: true }),
    true,
  );
