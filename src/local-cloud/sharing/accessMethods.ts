import type { HandlerContext } from '@connectrpc/connect';
import {
  AgentAccessMethods,
  type OrvoBotAccessPrincipal,
  OrvoBotAccessRole as Role,
  OrvoBotAgentLinkAccess as LinkAccess,
} from '../../proto/duzaziru/v1/agent_access_pb.js';
import { AgentsMethods } from '../../proto/duzaziru/v1/agents_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { requireServerBot } from '../bots/botRecord.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Bot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import {
  changeGrant,
  type Grant,
  isInTeam,
  mayUse,
  nameOf,
  setGrants,
  sharingOf,
  sharingRefusal,
  userOf,
} from './grants.ts';

const ownBot = (agentId: string, context: HandlerContext) =>
  [callerOf(context), requireServerBot(callerOf(context), agentId)] as const;

/** Only a Bot's owner manages it here, and this cloud has neither groups nor organizations. */
export function accessMethods({ accounts }: Pick<CloudParts, 'accounts'>) {
  const accessOf = (owner: CloudAccount, bot: Bot) => {
    const { grants, version } = sharingOf(owner, bot);
    const { userId } = owner.identity;
    const listed = accounts
      .all()
      .filter((user) => user === owner || grants.some(({ to }) => to === user.identity.userId));
    return {
      state: {
        principals: grants.map(principalOf),
        teamRowOn: grants.some(({ to }) => to === 'team'),
        teamRowOffAllowed: true,
        availableRoles: [Role.USER, Role.MANAGER],
        expectedStateToken: String(version),
      },
      creatorUserId: userId,
      viewerUserId: userId,
      listedPeople: listed.map(personOf),
    };
  };

  return [
    backendMethods('OrvoBotService', AgentAccessMethods, {
      getOrvoBotAgentAccess({ agentId, query }, context) {
        const [owner, bot] = ownBot(agentId, context);
        const teammates = accounts.all().filter((user) => user !== owner && isInTeam(user, bot.team?.id));
        const candidatePeople = teammates
          .map(personOf)
          .filter(
            ({ name, email }) =>
              query !== undefined && `${name} ${email}`.toLowerCase().includes(query.toLowerCase()),
          );
        return { ...accessOf(owner, bot), candidatePeople };
      },
      updateOrvoBotAgentAccess({ agentId, update }, context) {
        const [owner, bot] = ownBot(agentId, context);
        if (update?.expectedStateToken !== String(sharingOf(owner, bot).version))
          throw sharingRefusal('stale-token');
        setGrants(owner, bot, update.principals.map(grantOf));
        return accessOf(owner, bot);
      },
      removeOrvoBotAgentAccessPrincipal({ agentId, principal }, context) {
        changeGrant(...ownBot(agentId, context), Number(principal?.id));
        return {};
      },
      updateOrvoBotAgentSlackSharing({ agentId }, context) {
        ownBot(agentId, context);
        throw sharingRefusal('sharing-disabled');
      },
      getOrvoBotAgentLinkAccess({ agentId }, context) {
        const holders = accounts.all().flatMap((owner) => {
          const bot = owner.bots.find(agentId);
          return bot ? { owner, bot } : [];
        });
        if (holders.length === 0) return { access: LinkAccess.NOT_FOUND };
        const isAllowed = holders.some(({ owner, bot }) => mayUse(callerOf(context), owner, bot));
        return { access: isAllowed ? LinkAccess.ALLOWED : LinkAccess.NO_ACCESS };
      },
    }),
    backendMethods('OrvoBotService', AgentsMethods, {
      listOrvoBotAgentManagers: ({ agentId }, context) => ({
        managerUserIds: sharingOf(...ownBot(agentId, context)).grants.flatMap(({ to, isManager }) =>
          isManager && to !== 'team' ? to : [],
        ),
      }),
      addOrvoBotAgentManager({ agentId, userId }, context) {
        if (!userOf(accounts, userId)) throw new Refused('not-found', `There is no user ${userId}.`);
        changeGrant(...ownBot(agentId, context), userId, { isManager: true });
        return {};
      },
      removeOrvoBotAgentManager({ agentId, userId }, context) {
        const [owner, bot] = ownBot(agentId, context);
        const held = sharingOf(owner, bot).grants.find(({ to }) => to === userId);
        if (held) changeGrant(owner, bot, userId, { ...held, isManager: false });
        return {};
      },
    }),
  ];
}

const personOf = (user: CloudAccount) => ({
  userId: user.identity.userId,
  name: nameOf(user),
  email: user.identity.email,
});

const principalOf = ({ to, isManager, invitedAsEmail }: Grant) => ({
  principal:
    to === 'team' ? ({ case: 'team', value: {} } as const) : ({ case: 'userId', value: to } as const),
  role: isManager ? Role.MANAGER : Role.USER,
  invitedAsEmail,
});

function grantOf({ principal, role }: OrvoBotAccessPrincipal): Grant {
  const isManager = role === Role.MANAGER;
  if (principal.case === 'team') return { to: 'team', isManager };
  if (principal.case === 'userId') return { to: principal.value, isManager };
  throw new Refused('invalid', 'Here a Bot is shared with its team or with people.');
}
