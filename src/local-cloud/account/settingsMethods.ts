import { UserSettingsMethods } from '../../proto/duzaziru/v1/user_settings_pb.js';
import { backendMethods } from '../backend/methods.ts';

export const settingsMethods = backendMethods('OrvoBotService', UserSettingsMethods, {
  getOrvoBotUserRuntimeSettings: () => ({ settings: { hasSeenOnboarding: true } }),
});
