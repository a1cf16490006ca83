import { join } from 'node:path';
import { isUpdateStatus } from '../../../contracts/host/updateStatus.ts';
import { themePreference } from '../../../contracts/host/desktopSettings.ts';
import type { RpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import { agentId, flag, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { createUpdateApplyMarker, UPDATE_APPLY_MARKER_FILENAME } from '../updates/records/applyMarker.ts';
import { appDocumentUrl } from '../../../main-core/windows/appAddresses.ts';
import type { BoxArea } from '../../box/area.ts';
import type { MeetingDiagnostics } from '../../bot-services/meetings/meetingDiagnostics.ts';
import { rpcTracing } from '../../accounts/backend/backendClient.ts';
import type { MeetingsController } from '../../bot-services/meetings/meetingsController.ts';
import type { ScreenCaptureService } from '../capture/screenCapture.ts';
import type { DevControls } from './controlServer.ts';
import type { GatewayOfflineControl } from './gatewayOffline.ts';

const outage = rpcObject({ induced: flag });
const meetingsOf = rpcObject({ agentId });
const meeting = rpcObject({ agentId, meetingId: text });
const theme = rpcObject({ preference: themePreference });

/** What the tools beside a developer's app can do to it. */
export function createDevControls(deps: {
  core: Pick<
    HostCore,
    'environment' | 'mainWindows' | 'runtime' | 'theme' | 'emitToPages' | 'folders' | 'clock' | 'tracedPages'
  >;
  offline: GatewayOfflineControl;
  recovery: BoxArea['recovery'];
  skipOnboarding(): Promise<void>;
  capture: ScreenCaptureService['capture'];
  meetings: Pick<MeetingsController, 'listOrvoBotAgentMeetings' | 'leaveMeeting'>;
  meetingDiagnostics: Pick<MeetingDiagnostics, 'observability' | 'record'>;
}): DevControls {
  const { core, offline, recovery } = deps;
  const { life } = core.runtime;
  const { restartExitCode } = core.environment;
  const mainPage = () => core.mainWindows.current()?.page;
  return {
    'GET /state': () => ({
      restartExitCode: restartExitCode ?? null,
      gatewayOffline: { induced: offline.isInduced() },
      theme: core.theme.getState(),
    }),
    /** The latest traces of the pages, and what became of them. Null unless they are traced. */
    'GET /render-traces': core.tracedPages.probe,
    /** For a while, every call to the backend is traced. False while nothing takes the traces. */
    'POST /trace-calls': () => rpcTracing.startRpcTraceWindow(),
    'POST /reload': () => mainPage()?.reload(),
    'POST /gallery': () => mainPage()?.load(appDocumentUrl('gallery')),
    'POST /gateway-offline': (body) => offline.apply(checked(outage, body).induced),
    'POST /theme': (body) => core.theme.setPreference(checked(theme, body).preference),
    /** Shows a status of the app's updates, until the next true one. */
    'POST /update-status'(body) {
      if (!isUpdateStatus(body)) throw new TypeError('not an update status');
      core.emitToPages('update-status-changed', body);
    },
    /** Makes the next start find an update that couldn't be applied. */
    'POST /update-apply/failed'() {
      const path = join(core.folders.userData, UPDATE_APPLY_MARKER_FILENAME);
      const marker = createUpdateApplyMarker(path, core.clock);
      const fromVersion = core.runtime.facts.appVersion;
      marker.recordRequested({
        mechanism: 'appimage',
        targetVersion: '99.0.0',
        fromVersion,
        trigger: 'explicit',
      });
      marker.recordSpawnFailed(new Error('simulated'));
    },
    'POST /onboarding/skip': deps.skipOnboarding,
    'POST /onboarding/restart': () => core.emitToPages('onboarding-wanted', {}),
    'POST /dev-box/rebuild': () => recovery.forceRecreateComputer(),
    /** The meetings of a Bot as the backend has them now. */
    'POST /meetings': (body) =>
      deps.meetings.listOrvoBotAgentMeetings({ ...checked(meetingsOf, body), fresh: true }),
    /** The meetings of the Bot whose chat is open, since the app's start. */
    'GET /meetings': deps.meetingDiagnostics.observability,
    /** What was said at a meeting, and how the Bot handled what it was asked there. */
    'POST /meetings/record': (body) => deps.meetingDiagnostics.record(checked(meeting, body)),
    'POST /meetings/leave': (body) => deps.meetings.leaveMeeting(checked(meeting, body)),
    /** Answers when the user has picked something. */
    'POST /capture': deps.capture,
    'POST /restart'() {
      // The exit code tells whoever started the app to start it again.
      if (restartExitCode !== undefined) life.onQuitSettled(() => life.exitNow(restartExitCode));
      life.quit();
    },
  };
}

function checked<Value>(validator: RpcValidator<Value>, body: unknown): Value {
  const result = validator.check(body, []);
  if (!result.ok) throw new TypeError(`invalid body for this control: ${JSON.stringify(body ?? null)}`);
  return result.value;
}
