import { templateShareUrl } from '../../../foundation/deeplink/templateLinks.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import type { BotTemplate, TemplateVisibility } from '../../../foundation/model/bots/botTemplate.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  type OrvoBotTemplate,
  OrvoBotTemplateVisibility,
} from '../../../proto/duzaziru/v1/skills_and_templates_pb.js';

export const VISIBILITY_NAMES: ReadonlyMap<OrvoBotTemplateVisibility, TemplateVisibility> = new Map([
  [OrvoBotTemplateVisibility.PUBLIC, 'public'],
  [OrvoBotTemplateVisibility.TEAM, 'team'],
]);

const LATEST_DATE_MS = 8_640_000_000_000_000n;
const timeOf = (ms: bigint) => (ms > 0n && ms <= LATEST_DATE_MS ? Number(ms) : undefined);

export const timesOf = ({ createdAtMs, updatedAtMs }: OrvoBotTemplate) =>
  withoutAbsent({ createdAtMs: timeOf(createdAtMs), updatedAtMs: timeOf(updatedAtMs) });

export const toSharedTemplateView = (template: OrvoBotTemplate, version?: number): BotTemplate => ({
  shareId: template.shareId,
  name: template.name,
  avatarShape: template.avatarShape,
  avatarColor: template.avatarColor,
  description: template.description.trim(),
  shareUrl: templateShareUrl(template.shareId),
  published: template.published,
  ...timesOf(template),
  ...withoutAbsent({
    version,
    activeVersion: template.activeVersion,
    sourceAgentId: parseAgentId(template.sourceAgentId) ?? undefined,
    visibility: VISIBILITY_NAMES.get(template.visibility),
  }),
});
