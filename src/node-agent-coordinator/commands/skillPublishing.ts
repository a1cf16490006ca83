import type { CallOptions } from '../../foundation/edge/portSession.ts';
import { mapValues } from '../../foundation/mapValues.ts';
import { positiveInteger, text } from '../../foundation/validate/namedValidators.ts';
import {
  type RpcValidator,
  rpcArray,
  rpcObject,
  rpcOptional,
} from '../../foundation/validate/rpcValidator.ts';
import { TambGatewayCommandError } from '../gateway/failures.ts';
import type { HostControl } from '../hostControl.ts';
import type { DispatchCommand } from './commandLayer.ts';
import { filterOfferedTeams } from './replyMaps.ts';
import { unwrapServerReply } from './serverReply.ts';

const accountTeams = rpcArray(rpcObject({ teamId: positiveInteger, name: text }));
const offer = rpcObject({ teamIds: rpcArray(positiveInteger), unavailableReasonKind: rpcOptional(text) });
const published = rpcObject({ pluginId: text, commitSha: text });
const ownership = rpcObject({ desktopTeamId: positiveInteger });

function checked<T>(validator: RpcValidator<T>, reply: unknown): T {
  const result = validator.check(reply, []);
  if (!result.ok) throw new TambGatewayCommandError('Invalid skill publishing reply');
  return result.value;
}

/** The host doesn't do this step, so the box gets the whole command. */
const NOT_THE_HOSTS = Symbol('not the host’s');

type Args = Record<string, unknown>;
type AskBox = (method: string, args: Args) => Promise<unknown>;
type Flow = (args: Args, box: AskBox) => Promise<unknown>;

/**
 * Commands that need both the box, which has the skill's files, and the host, which checks them and has the session.
 */
export function createSkillPublishing(deps: {
  askBox: DispatchCommand;
  host: Pick<HostControl, 'performServerAgentAction'>;
}) {
  async function host(method: string, args: Args): Promise<unknown> {
    const reply = await deps.host.performServerAgentAction({ method, args });
    return reply.status === 'unimplemented' ? NOT_THE_HOSTS : unwrapServerReply(method, reply);
  }

  const publishing =
    (selectionOf: (args: Args) => Args): Flow =>
    async (args, box) => {
      const pack = await box('packSkillForPublish', args);
      const reply = await host('publishSkillPack', { selection: selectionOf(args), pack });
      return reply === NOT_THE_HOSTS
        ? reply
        : box('settleSkillPublish', { ...args, ...checked(published, reply) });
    };

  const flows = {
    async getSkillPublishTargets(args, box) {
      const teams = await host('listSkillPublishTeams', {});
      if (teams === NOT_THE_HOSTS) return teams;
      return filterOfferedTeams(
        checked(accountTeams, teams),
        checked(offer, await box('resolveSkillPublishTargets', args)),
      );
    },
    publishSkill: publishing(({ teamId, skillName }) => ({ kind: 'publish', teamId, skillName })),
    resyncPublishedSkill: publishing(({ pluginId }) => ({ kind: 'sync', pluginId })),
    async unpublishSkill(args, box) {
      const selection = { pluginId: args.pluginId };
      const owned = await host('checkSkillUnpublish', selection);
      if (owned === NOT_THE_HOSTS) return owned;
      // The box first takes its own copy back, so that the skill is never in neither place.
      const boxTarget = await box('prepareSkillUnpublish', args);
      return host('unpublishSkillPlugin', {
        kind: 'restore',
        selection,
        boxTarget,
        ...checked(ownership, owned),
      });
    },
    async unpublishPluginListing(args, box) {
      // The user was told that a private copy is kept.
      await box('preparePluginListingUnpublish', args);
      const { pluginId, teamId } = args;
      return host('unpublishSkillPlugin', { kind: 'listing', selection: { pluginId, teamId } });
    },
  } satisfies Record<string, Flow>;

  const handlerOf =
    (method: string, flow: Flow) =>
    async (args: Args, options?: CallOptions): Promise<unknown> => {
      const box: AskBox = (step, given) => deps.askBox(step, given, options);
      const reply = await flow(args, box);
      return reply === NOT_THE_HOSTS ? box(method, args) : reply;
    };
  return mapValues(flows, (flow, method) => handlerOf(method, flow)) as Record<
    keyof typeof flows,
    ReturnType<typeof handlerOf>
  >;
}
