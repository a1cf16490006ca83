export type BannerSlot = 'content' | 'leading' | 'leading-mark' | 'media' | 'description' | 'close-button';

/** The grid of a banner by what stands in it: with its actions beside the text, and with them underneath. */
export function bannerGrid(hasSlot: (slot: BannerSlot) => boolean): { inline: string; stacked: string } {
  const hasLeading = hasSlot('leading') || hasSlot('leading-mark') || hasSlot('media');
  const hasClose = hasSlot('close-button');
  const areas = (...names: (string | false)[]) => `"${names.filter(Boolean).join(' ')}"`;
  const start = hasLeading && 'auto ';
  const end = hasClose ? ' auto' : '';
  return {
    inline:
      `${areas(hasLeading && 'leading', 'content', 'actions', hasClose && 'close')} ` +
      `/ ${start || ''}minmax(0, 1fr) auto${end}`,
    stacked:
      `${areas(hasLeading && 'leading', 'content', hasClose && 'close')} ` +
      `${areas(hasLeading && '.', 'actions', hasClose && 'actions')} / ${start || ''}minmax(0, 1fr)${end}`,
  };
}
