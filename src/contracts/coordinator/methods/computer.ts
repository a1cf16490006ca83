import { agentId, flag, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { handBackTrigger } from '../foreverBox.ts';
import { type BoxHostSettings, hostSettingsPatch } from '../hostSettings.ts';
import { forPerson, inBackground, setting } from '../methodDeclaration.ts';

const hostSettings = forPerson<BoxHostSettings>({ reply: { type: 'object' } });

export const computerMethods = {
  /** This and the next method answer null, or what `parseForeverBoxStatus` reads. */
  getForeverBoxStatus: forPerson({ servedBy: 'box' }).args({ id: agentId }),
  ensureForeverBox: forPerson({ servedBy: 'box' }).args({ id: agentId }),
  handBackForeverBox: forPerson<null>(setting).args({
    id: agentId,
    trigger: handBackTrigger,
    requestId: rpcOptional(nonEmptyText),
  }),
  updateForeverBox: forPerson().args({ id: text }),
  getHostSettings: hostSettings.noArgs,
  setHostSettings: hostSettings.args(hostSettingsPatch),
  getHostStatus: inBackground<{ capabilities?: string[] }>({
    reply: { type: 'object', properties: { capabilities: { type: 'array', items: { type: 'string' } } } },
  }).args({ includeManagedCapabilities: flag }),
  updateHostNow: forPerson().noArgs,
  requestDiskSaverAudit: forPerson().noArgs,
  isEgressTunnelAvailable: inBackground().noArgs,
  setWindowFocused: inBackground().args({ focused: flag }),
};
