import type { Page } from 'playwright-core';

/** Puts a picture into the clipboard as a screenshot does. */
export const copyPicture = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    const picture = new OffscreenCanvas(8, 8);
    picture.getContext('2d')!.fillRect(0, 0, 8, 8);
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': await picture.convertToBlob() })]);
  });
