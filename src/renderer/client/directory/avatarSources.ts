import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { AgentRow } from '../roster/agentRow.ts';

export type AvatarSource = { kind: 'inline'; dataUrl: string } | { kind: 'roster'; key: string };

type AvatarGenerator = (look: {
  id: string;
  shape: string | null;
  color: string | null;
}) => Promise<string | null>;

const generation = createDeadlinePolicy({ name: 'avatar-generation', timeoutMs: 3_000 });

const inline = (dataUrl: string | null): AvatarSource[] =>
  dataUrl && /^data:image\/(png|jpeg|webp|gif);base64,[\w+/=]+$/.test(dataUrl)
    ? [{ kind: 'inline', dataUrl }]
    : [];

/** Where a picture of a Bot can be had, the best first. */
export async function avatarSourcesOf(agent: AgentRow, generate?: AvatarGenerator): Promise<AvatarSource[]> {
  const sources = inline(agent.avatarDataUrl);
  if (agent.avatarPhoto) sources.push({ kind: 'roster', key: agent.avatarPhoto });
  if (!generate) return sources;
  const look = { id: agent.id, shape: agent.avatarShape ?? null, color: agent.avatarColor ?? null };
  try {
    return [...sources, ...inline(await generation.run(() => generate(look)))];
  } catch (error) {
    captureError(error, { area: 'avatar-generation' });
    return sources;
  }
}
