/** The sidebar gives this id to the element that has its width. */
export const SIDEBAR_COLUMN_ID = 'tamb-sidebar-column';

/** How much wider the sidebar will be once its running transitions have ended. */
export function pendingSidebarChange(): number {
  const column = document.getElementById(SIDEBAR_COLUMN_ID);
  if (!column) return 0;
  const { marginInlineStart, direction } = getComputedStyle(column);
  // Transitions go by the names of the physical properties.
  const marginSide = direction === 'rtl' ? 'Right' : 'Left';
  const transitioned = new Map([
    ['width', { key: 'width', now: column.getBoundingClientRect().width }],
    [
      `margin-${marginSide.toLowerCase()}`,
      { key: `margin${marginSide}`, now: Number.parseFloat(marginInlineStart) || 0 },
    ],
  ]);

  let change = 0;
  for (const animation of column.getAnimations()) {
    if (!(animation instanceof CSSTransition && animation.effect instanceof KeyframeEffect)) continue;
    const property = transitioned.get(animation.transitionProperty);
    if (!property) continue;
    const end = Number.parseFloat(String(animation.effect.getKeyframes().at(-1)?.[property.key]));
    if (Number.isFinite(end)) change += end - property.now;
  }
  return change;
}
