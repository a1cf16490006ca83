import type { WindowEvent, WindowState } from '../../contract/windows.ts';
import type { WindowStateName } from './browserWindow.ts';
import type { PageFacts } from './pageFacts.ts';

/**
 * The browser knows the state, and the page the place: while a window changes its state, the browser tells of places
 * that it never takes. `isHidden` is the host's own wish.
 */
export function readWindowState(
  before: WindowState,
  windowState: WindowStateName,
  page: PageFacts | null,
  isHidden: boolean,
): WindowState {
  const isMinimized = windowState === 'minimized';
  const { content, outer } = page?.isVisible && !isMinimized ? page : before;
  return {
    isShown: !isHidden,
    isFocused: !isHidden && !isMinimized && (page?.isFocused ?? false),
    isMinimized: isMinimized && !isHidden,
    // A minimized window comes back as it was.
    isMaximized: isMinimized ? before.isMaximized : windowState === 'maximized',
    isFullScreen: isMinimized ? before.isFullScreen : windowState === 'fullscreen',
    content,
    outer,
    normal: windowState === 'normal' ? outer : before.normal,
  };
}

const pairs: [keyof WindowState, isOn: WindowEvent, isOff: WindowEvent][] = [
  ['isShown', 'shown', 'hidden'],
  ['isMinimized', 'minimized', 'restored'],
  ['isMaximized', 'maximized', 'unmaximized'],
  ['isFocused', 'focused', 'blurred'],
];

export function eventsBetween(before: WindowState, after: WindowState): WindowEvent[] {
  const events = pairs.flatMap(([name, isOn, isOff]) =>
    before[name] === after[name] ? [] : [after[name] ? isOn : isOff],
  );
  const [from, to] = [before.content, after.content];
  if (from.x !== to.x || from.y !== to.y) events.push('moved');
  if (from.width !== to.width || from.height !== to.height) events.push('resized');
  return events;
}
