import { installBeacon, readBeacon, removeBeacon } from './beacon.ts';
import { grantLocalNetwork, stubDialogs, watchWebAuthn } from './browserShims.ts';
import { connectAgain, paste, pressChord, sendKey, typeText } from './clientCommands.ts';
import { holdFrames, setFrameMode } from './framePace.ts';
import { adaptQuality } from './linkSpeed.ts';

/** What the bridge has done in the page's own world, where the client's objects are. Nothing here is trusted. */
export const pageOperations = {
  grantLocalNetwork,
  stubDialogs,
  watchWebAuthn,
  connectAgain,
  paste,
  pressChord,
  sendKey,
  typeText,
  holdFrames,
  setFrameMode,
  adaptQuality,
  installBeacon,
  readBeacon,
  removeBeacon,
};
