const POLICY_NAME = /^[a-z0-9]+([-.][a-z0-9]+)*$/;

export function requirePolicyName(name: string): void {
  if (typeof name !== 'string' || !POLICY_NAME.test(name))
    throw new TypeError(`name must be lowercase segments joined by "-" or ".", got ${JSON.stringify(name)}`);
}

export function requireDuration(field: string, valueMs: number): void {
  if (!Number.isFinite(valueMs) || valueMs < 0)
    throw new RangeError(`${field} must be a finite non-negative number`);
}

export function requireAttemptCount(field: string, value: number): void {
  if (!Number.isInteger(value) || value < 1 || value >= Number.MAX_SAFE_INTEGER)
    throw new RangeError(`${field} must be a positive integer below Number.MAX_SAFE_INTEGER`);
}
