import { preventDefaultLast } from '../../../foundation/frames/preventDefaultLast.ts';

/**
 * Runs in the bridge's world of frames with content that isn't ours. The app's policy would put an error page in the
 * place of content that follows a link outside.
 */
const documentOf = (url: string) => url.replace(/#.*$/s, '');

addEventListener(
  'click',
  (event) => {
    const link = event
      .composedPath()
      .find((node) => node instanceof HTMLAnchorElement || node instanceof HTMLAreaElement);
    if (link?.href && documentOf(link.href) !== documentOf(location.href)) preventDefaultLast(event);
  },
  true,
);
