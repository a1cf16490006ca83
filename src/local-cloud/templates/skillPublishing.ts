import { createHash } from 'node:crypto';
import { gzipSync } from 'node:zlib';
import { skillKeyOf } from '../../foundation/model/bots/skillNames.ts';
import { PluginsMethods } from '../../proto/duzaziru/v1/plugins_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { requireIn, takeFrom } from '../bot-contents/contentAccess.ts';
import { userSkillsOf } from '../bot-contents/skills.ts';
import type { GatewayCommands } from '../gateway/command.ts';
import type { CataloguePlugin } from '../mcp/catalogue.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { teamsOf } from '../world/teams.ts';

interface Listing {
  id: number;
  name: string;
  displayName: string;
  description: string;
  teamId: number;
}

/** Each user sees only what they have published themselves; the files aren't kept. */
const listingsOf = (account: CloudAccount) =>
  account.keep('published skills', () => ({ all: [] as Listing[], nextId: 7000 }));

export const publishedPluginsOf = (account: CloudAccount): CataloguePlugin[] =>
  listingsOf(account).all.map(({ teamId, ...listing }) => ({
    ...listing,
    category: 'Skills',
    categoryKey: 'PRODUCTIVITY',
    skills: [listing],
    team: { id: teamId },
    isOwn: true,
  }));

const hasId =
  (pluginId: unknown) =>
  ({ id }: Listing) =>
    String(id) === String(pluginId);

export const skillPublishMethods = backendMethods('DashboardService', PluginsMethods, {
  publishPlugin({ teamId, name, displayName, description, pluginTarGz }, context) {
    const account = callerOf(context);
    if (!teamsOf(account).all.some(({ id }) => id === teamId))
      throw new Refused('forbidden', 'You aren’t in that team.');
    const listings = listingsOf(account);
    const known = listings.all.find((listing) => listing.name === name && listing.teamId === teamId);
    const listing = known ?? { id: listings.nextId++, name, displayName, description, teamId };
    if (!known) listings.all.push(listing);
    return { pluginId: BigInt(listing.id), commitSha: createHash('sha1').update(pluginTarGz).digest('hex') };
  },
  unpublishPlugin({ pluginId }, context) {
    takeFrom(listingsOf(callerOf(context)).all, hasId(pluginId));
    return {};
  },
});

/** The box's steps of publishing a skill. */
export const skillPublishCommands: GatewayCommands = {
  resolveSkillPublishTargets: ({ account }) => ({ teamIds: teamsOf(account).all.map(({ id }) => id) }),
  packSkillForPublish({ account, args }) {
    const { name, description, body } = requireIn(userSkillsOf(account), ({ id }) => id === args.workflowId);
    const teamId = args.teamId ?? requireIn(listingsOf(account).all, hasId(args.pluginId)).teamId;
    return {
      teamId,
      name: skillKeyOf(name),
      displayName: name,
      description,
      pluginTarGzBase64: gzipSync(body).toString('base64'),
    };
  },
  settleSkillPublish: ({ args: { pluginId, commitSha } }) => ({ pluginId, commitSha }),
  // A published skill never leaves the library here, so its copy is always there.
  hasRestorablePluginListingCopy: ({ account, args }) => listingsOf(account).all.some(hasId(args.pluginId)),
  preparePluginListingUnpublish: () => null,
  prepareSkillUnpublish: ({ account, args: { pluginId } }) => ({
    pluginId,
    teamId: requireIn(listingsOf(account).all, hasId(pluginId)).teamId,
  }),
};
