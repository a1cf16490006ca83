import { agentId, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { handBackTrigger } from '../foreverBox.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';

export const computerMethods = {
  /** These two answer null, or what `parseForeverBoxStatus` reads. */
  getForeverBoxStatus: forPerson().args({ id: agentId }),
  ensureForeverBox: forPerson().args({ id: agentId }),
  handBackForeverBox: forPerson<null>().args({
    id: agentId,
    trigger: handBackTrigger,
    requestId: rpcOptional(nonEmptyText),
  }),
  updateForeverBox: forPerson().anyRecord,
  getHostSettings: forPerson({ reply: { type: 'object' } }).noArgs,
  setHostSettings: forPerson({ reply: { type: 'object' } }).anyRecord,
  getHostStatus: inBackground({ reply: { type: 'object' } }).anyRecord,
  updateHostNow: forPerson().noArgs,
  requestDiskSaverAudit: forPerson().noArgs,
  isEgressTunnelAvailable: inBackground().noArgs,
  setWindowFocused: inBackground().anyRecord,
};
