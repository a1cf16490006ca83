import { topSurface } from './openStack.ts';
import { shareInstall } from './sharedInstall.ts';

/** A selection that begins behind the topmost overlay selects that overlay's content instead. */
export const installSelectionRedirect: () => () => void = shareInstall(() => {
  document.addEventListener('selectstart', redirect);
  return () => document.removeEventListener('selectstart', redirect);
});

function redirect(event: Event): void {
  const top = topSurface();
  const { target } = event;
  if (event.defaultPrevented || !top || !(target instanceof Node) || top.contains(target)) return;
  const element = target instanceof Element ? target : target.parentElement;
  if (element !== document.body && !element?.closest('[aria-hidden="true"]')) return;
  event.preventDefault();
  document.getSelection()?.selectAllChildren(top);
}
