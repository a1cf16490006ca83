import { forPerson, inBackground } from '../methodDeclaration.ts';

export const computerMethods = {
  getForeverBoxStatus: forPerson().anyRecord,
  ensureForeverBox: forPerson().anyRecord,
  handBackForeverBox: forPerson().anyRecord,
  updateForeverBox: forPerson().anyRecord,
  getHostSettings: forPerson({ reply: { type: 'object' } }).noArgs,
  setHostSettings: forPerson({ reply: { type: 'object' } }).anyRecord,
  getHostStatus: inBackground({ reply: { type: 'object' } }).anyRecord,
  updateHostNow: forPerson().noArgs,
  requestDiskSaverAudit: forPerson().noArgs,
  isEgressTunnelAvailable: inBackground().noArgs,
  setWindowFocused: inBackground().anyRecord,
};
