/** Whether the value names a team, on the wire and in files. */
export const isTeamId = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) > 0;

export function parseTeamId(text: string): number | undefined {
  const teamId = /^\d+$/.test(text) ? Number(text) : 0;
  return isTeamId(teamId) ? teamId : undefined;
}
