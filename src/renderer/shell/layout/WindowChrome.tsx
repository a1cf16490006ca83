import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import './windowChrome.css';

const CONTROLS_INSET = '84px';
const CONTROLS_BLOCK = '36px';

/** On Linux the window manager draws the frame. Elsewhere the system's controls lie over the page. */
export function useWindowChrome() {
  const { desktop, desktopWindow } = useClient();
  const isFullscreen = useStoreSelector(desktopWindow.snapshots, (state) => state?.isFullscreen === true);
  const { platform } = desktop.initialEnvironment;
  return {
    isFullscreen,
    isTitlebarVisible: platform === 'windows' && !isFullscreen,
    isWindowControlsVisible: platform !== 'linux' && !isFullscreen,
  };
}

/** Tells the page's styles how much room the controls take, until the returned function is called. */
function applyWindowControlsInset(
  controls: Element | null,
  { blockSize, isNative }: { blockSize: string; isNative: boolean },
): (() => void) | undefined {
  if (!controls) return undefined;
  const { style } = controls.ownerDocument.documentElement;
  const variables = Object.entries({
    '--tamb-window-controls-inset': CONTROLS_INSET,
    '--tamb-window-controls-block': blockSize,
    ...(isNative && { '--tamb-native-window-controls-inset': CONTROLS_INSET }),
  });
  for (const [name, value] of variables) style.setProperty(name, value);
  return () => {
    for (const [name] of variables) style.removeProperty(name);
  };
}

const reserveRoom = (controls: Element | null) =>
  applyWindowControlsInset(controls, { blockSize: CONTROLS_BLOCK, isNative: true });

export const WindowControlsRoom = () => <div ref={reserveRoom} hidden />;

/** Lets a window without a frame be dragged while it shows no shell. */
export function FullWindowCover() {
  if (!useWindowChrome().isWindowControlsVisible) return null;
  return (
    <>
      <div className="tamb-cover-drag" aria-hidden />
      <WindowControlsRoom />
    </>
  );
}
