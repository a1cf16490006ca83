import type { Handle } from '../clock.ts';

/** Where developer tools list what a process holds. Nothing installs one unless somebody looks. */
export interface InspectionRegistry {
  register(record: InspectionRecord): Handle;
}

export type InspectionRecord = { kind: string } & Record<string, unknown>;

const registryKey = Symbol.for('skev.inspection');
const registrations = new WeakMap<object, Handle>();

export function readDevToolsHook(): InspectionRegistry | null {
  return (globalThis as { [registryKey]?: InspectionRegistry })[registryKey] ?? null;
}

function holdDevToolsRegistration(owner: object, registration: Handle): void {
  registrations.set(owner, registration);
}

export function releaseDevToolsRegistration(owner: object): void {
  registrations.get(owner)?.dispose();
  registrations.delete(owner);
}

/** Lists the owner, when somebody looks, until its registration is released. */
export function registerForInspection(owner: object, record: InspectionRecord): void {
  const registration = readDevToolsHook()?.register(record);
  if (registration) holdDevToolsRegistration(owner, registration);
}
