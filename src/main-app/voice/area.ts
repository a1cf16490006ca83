import { detectTimeZone } from '../../foundation/model/settings/detectTimeZone.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { backendAccessForSlot } from '../accounts/backend/accountClients.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import type { BoxArea } from '../box/area.ts';
import type { HostArea } from '../hostArea.ts';
import { withoutFailureMessages } from '../main-edge/withoutMessages.ts';
import { callActions } from './callActions.ts';
import { callHandlers } from './callHandlers.ts';
import type { CallLines } from './callLines.ts';
import { createHarnessRelay } from './harnessRelay.ts';
import { mintVoiceCallSecret } from './mintCredential.ts';

/** The host's side of voice calls. Sound never passes through here. */
export function createVoiceArea(deps: {
  core: Pick<HostCore, 'clock' | 'settings'>;
  access: BackendAccess;
  box: Pick<BoxArea, 'legs'>;
  lines: CallLines;
}): HostArea {
  const { access, lines } = deps;
  const { clock, settings } = deps.core;
  const readTimeZone = () => settings.getUserTimeZoneOverride() ?? detectTimeZone();
  return {
    name: 'voice',
    // A failure may quote what was said.
    handlers: [
      withoutFailureMessages(
        callHandlers({
          settings,
          lines,
          mint: (accountSlot) => mintVoiceCallSecret(backendAccessForSlot(access, accountSlot)),
          relay: (accountSlot) =>
            createHarnessRelay({ access: backendAccessForSlot(access, accountSlot), readTimeZone }),
          legs: deps.box.legs.legs,
          readTimeZone,
          clock,
        }),
      ),
    ],
    serverRequests: [callActions({ readTimeZone })],
    noteAccountDeparted: lines.endAll,
    noteTeamChanged: null,
    dispose: lines.endAll,
  };
}
