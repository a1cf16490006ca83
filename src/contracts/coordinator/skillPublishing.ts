import { nonEmptyText, positiveInteger, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcLiteral, rpcObject, rpcUnion } from '../../foundation/validate/rpcValidator.ts';
import type { ReplySchema } from './replySchema.ts';

// What the coordinator asks of the host while a skill is published. The box packs the skill; the host compares what the
// box says with what the user selected, and only then speaks to the backend in the user's name.

export const SKILL_PUBLISH_REFUSED = 'skill-publish/refused';
export const SKILL_PLUGIN_REMOVED = 'skill-publish/plugin-removed';

/** The teams to which the user may publish a skill. */
export interface OfferedTeams {
  teams: { teamId: number; name: string }[];
  unavailableReason: string | null;
  unavailableReasonKind?: string;
}

export const offeredTeamsReply: ReplySchema = {
  type: 'object',
  required: ['teams'],
  properties: { teams: { type: 'array', items: { type: 'object', required: ['teamId', 'name'] } } },
};

export const pluginRef = rpcObject({ pluginId: nonEmptyText });
const teamPlugin = rpcObject({ pluginId: nonEmptyText, teamId: positiveInteger });

export const publishRequest = rpcObject({
  selection: rpcUnion(
    rpcObject({ kind: rpcLiteral('publish'), teamId: positiveInteger, skillName: text }),
    rpcObject({ kind: rpcLiteral('sync'), pluginId: nonEmptyText }),
  ),
  pack: rpcObject({
    teamId: positiveInteger,
    name: text,
    displayName: text,
    description: text,
    pluginTarGzBase64: text,
  }),
});
export type PublishRequest = Checked<typeof publishRequest>;

export const unpublishRequest = rpcUnion(
  rpcObject({ kind: rpcLiteral('listing'), selection: teamPlugin }),
  rpcObject({
    kind: rpcLiteral('restore'),
    selection: pluginRef,
    boxTarget: teamPlugin,
    desktopTeamId: positiveInteger,
  }),
);
export type UnpublishRequest = Checked<typeof unpublishRequest>;
