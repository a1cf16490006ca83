/** Where reports wait, below the user's data: everything that is deleted once telemetry is turned off. */
export const REPORT_FILES = {
  log: 'telemetry-spill.json',
  analytics: 'analytics-spill.json',
  crashes: 'crash-queue',
  running: 'crash-session.json',
  reliability: 'reliability',
} as const;
