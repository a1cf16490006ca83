/** On a layer of its own, an element isn't painted anew for each step of its scaling. */
function promoteLayer({ style }: HTMLElement): void {
  if (!style.willChange) style.willChange = 'transform';
}

/** A promoted element holds memory, and places what is fixed inside it. */
export function releaseLayer({ style }: HTMLElement): void {
  if (style.willChange) style.removeProperty('will-change');
}

export function promoteSettingsDialog(inside: Element): void {
  const dialog = inside.closest<HTMLElement>('.tamb-settings-dialog');
  if (dialog) promoteLayer(dialog);
}
