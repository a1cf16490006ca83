import { getDefaultAutoSelectFamilyAttemptTimeout, setDefaultAutoSelectFamilyAttemptTimeout } from 'node:net';
import { networkInterfaces } from 'node:os';

const USUAL_MS = getDefaultAutoSelectFamilyAttemptTimeout();
/** For a slow line, or one that has lost the first packet. Another address may still be tried in time. */
const PATIENT_MS = 3_000;

/**
 * Node tries a host's addresses one after the other, and gives up on each but the last after half a second. That gets
 * past an IPv6 that leads nowhere. Without any IPv6 the last address fails at once, and a slow line never gets through.
 */
export function setAttemptTimeout(interfaces = networkInterfaces()): void {
  const isPublicIpv6 = ({ address }: { address: string }) => /^[23][\da-f]{3}:/i.test(address);
  const hasIpv6 = Object.values(interfaces).some((addresses) => addresses?.some(isPublicIpv6));
  setDefaultAutoSelectFamilyAttemptTimeout(hasIpv6 ? USUAL_MS : PATIENT_MS);
}
