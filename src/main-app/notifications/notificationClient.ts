import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import {
  AgentStateMethods,
  OrvoBotNotificationOsPermission as OsPermission,
  OrvoBotNotificationPlatform as Platform,
} from '../../proto/duzaziru/v1/agent_state_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { botClient } from '../bot-services/clients/botClient.ts';
import type { PermissionReading } from './permissionReading.ts';

const StateService = serviceOf('duzaziru.v1.OrvoBotService', AgentStateMethods);

const PLATFORMS = { darwin: Platform.MACOS, win32: Platform.WINDOWS, linux: Platform.LINUX };
const PERMISSIONS = {
  granted: OsPermission.GRANTED,
  denied: OsPermission.DENIED,
  undetermined: OsPermission.UNDETERMINED,
};

/** What notifications ask of the backend. */
export function createNotificationClient(access: BackendAccess, platform: Facts['platform']) {
  const state = botClient(StateService, { access });
  return {
    /** Answers for how long the backend believes it. */
    async reportActivity(active: boolean, signal: AbortSignal): Promise<number> {
      const request = { installId: await access.getMachineId(), active };
      const { leaseMs } = await state
        .service()
        .reportOrvoBotDesktopActivity(request, { ...state.callOptions, signal });
      return Number(leaseMs);
    },
    async reportPermission(reading: PermissionReading): Promise<void> {
      const request = {
        platform: PLATFORMS[platform],
        deviceId: await access.getMachineId(),
        ...(reading.kind === 'known'
          ? {
              osPermission: PERMISSIONS[reading.osPermission],
              osSetting: reading.osSetting,
              alertSetting: reading.macosAlertSetting,
            }
          : { osPermission: OsPermission.UNKNOWN, osSetting: reading.reason }),
      };
      await state.service().reportOrvoBotNotificationPermission(request, state.callOptions);
    },
  };
}
