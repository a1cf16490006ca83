import { isVncPagePath } from '../../contracts/bridges/vncClient.ts';
import { installGuestBrowserBridge as installBrowserBridge } from './browserGuest.ts';
import { hideChrome } from './chromeHider.ts';
import { mirrorClipboard } from './clipboardMirror.ts';
import { reportSessions, retryFirstConnect } from './connection.ts';
import { reportFailedAssets } from './failedAssets.ts';
import { holdFrames } from './frameHold.ts';
import { createGates, followEmbedder, type Gate } from './gates.ts';
import { createGuestContext, type GuestBridgeDeps, type GuestContext } from './guestContext.ts';
import { offerImeField } from './imeField.ts';
import { forwardHostKeys, mapMacKeys } from './keys.ts';
import { watchLiveness } from './liveness.ts';

export interface VncPageBridgeDeps extends GuestBridgeDeps {
  installGuestBrowserBridge?: typeof installBrowserBridge;
}

/**
 * Makes the box's remote desktop behave like a view of the app. Other pages of the box only get
 * `installGuestBrowserBridge`.
 */
export function installVncPageBridge(deps: VncPageBridgeDeps): void {
  const { installGuestBrowserBridge = installBrowserBridge } = deps;
  const context = createGuestContext(deps);
  installGuestBrowserBridge(context);
  if (!isVncPagePath(location.pathname)) return;

  const gates = createGates(context);
  const { interactivity, input } = gates;
  followEmbedder(context, gates);
  const features: [warning: string, install: () => void][] = [
    ['vnc chrome hider install failed', () => hideChrome(context)],
    ['vnc clipboard bridge install failed', () => mirrorClipboard(context, input)],
    ['vnc host key forwarder install failed', () => forwardHostKeys(context, input)],
    ['vnc rfb session reporter install failed', () => reportSessions(context)],
    ['vnc asset reporter install failed', () => reportFailedAssets(context)],
    ['vnc first connect retry install failed', () => retryFirstConnect(context)],
    ['vnc frame hold install failed', () => holdFrames(context, interactivity)],
    ['vnc mac key mapping install failed', () => mapMacKeys(context, input)],
    ['vnc ime field install failed', () => offerImeField(context, input)],
    ['vnc adaptive quality install failed', () => adaptQuality(context, interactivity)],
    ['vnc liveness tripwire install failed', () => watchLiveness(context, input)],
  ];
  for (const [warning, install] of features) context.guard(warning, install);
}

function adaptQuality({ inPage }: GuestContext, interactivity: Gate): void {
  const turn = (isOn: boolean) => void inPage('vnc adaptive quality failed', 'adaptQuality', isOn);
  interactivity.whileOn(() => {
    turn(true);
    return () => turn(false);
  });
}
