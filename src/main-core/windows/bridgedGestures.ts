import { USER_GESTURE_CHANNEL } from '../../bridges/contract/pageChannels.ts';
import type { Channels } from '../../desktop-runtime/contract/channels.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';

/** The gestures in the app's own document, as its bridge tells of them. A frame in it has no bridge, and no say. */
export const bridgedGestures = (
  { page, on }: AppWindow,
  channels: Pick<Channels, 'onNote'>,
): Pick<Page, 'onInput' | 'focusedFrameUrl'> => ({
  onInput(fn) {
    const stop = channels.onNote(USER_GESTURE_CHANNEL, (from) => {
      if (from.page === page) fn({ kind: 'pointer', phase: 'up', button: 0, at: { x: 0, y: 0 } });
    });
    on('closed', stop);
    return stop;
  },
  get focusedFrameUrl() {
    return page.focusedFrameUrl ?? page.url;
  },
});
