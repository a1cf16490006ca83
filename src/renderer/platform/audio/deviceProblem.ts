/** Why no microphone or camera opened. `busy`: the system couldn't start it, mostly since another program holds it. */
export type DeviceProblem = 'refused' | 'missing' | 'busy' | 'failed';

const PROBLEMS = new Map<string, DeviceProblem>([
  ['NotAllowedError', 'refused'],
  ['SecurityError', 'refused'],
  ['NotFoundError', 'missing'],
  ['OverconstrainedError', 'missing'],
  ['NotReadableError', 'busy'],
]);

export const deviceProblemOf = (error: unknown): DeviceProblem =>
  (error instanceof DOMException && PROBLEMS.get(error.name)) || 'failed';
