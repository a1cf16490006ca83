/** From the page to a frame in it, which scrolls its document. */
export interface FrameScroll {
  type: 'tamb-page-scroll';
  topPx: number;
}

export const frameScroll = (topPx: number): FrameScroll => ({ type: 'tamb-page-scroll', topPx });

export const isFrameScroll = (data: { type?: unknown } | null): data is FrameScroll =>
  data?.type === 'tamb-page-scroll';
