import type { AppLink } from '../../../foundation/deeplink/appLinks.ts';
import { refuseEarlyPresses } from '../../platform/stray-input/earlyPress.ts';
import type { NavigationActions } from '../../platform/navigation/createNavigationRuntime.ts';

const links = new WeakSet<AppLink>();

/** For links that nobody has pressed here: from a Bot, or from outside. What they open takes no press at first. */
export function markUnasked(link: AppLink): AppLink {
  links.add(link);
  return link;
}

export const isUnasked = (link: AppLink): boolean => links.has(link);

/** Holds presses only once the view is open, so that one which the user opens meanwhile answers at once. */
export function unaskedNavigation(navigation: NavigationActions): NavigationActions {
  const held = async (opening: Promise<boolean>) => {
    const isOpen = await opening;
    if (isOpen) refuseEarlyPresses('dialog');
    return isOpen;
  };
  return {
    ...navigation,
    open: (link, options) => held(navigation.open(link, options)),
    push: (link) => held(navigation.push(link)),
  };
}
