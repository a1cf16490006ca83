import { type EdgeDeclaration, rpcMethod } from '../../foundation/edge/declaration.ts';
import { agentId, nonEmptyText, text } from '../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import type { CoordinatorLegs } from '../coordinator/methodTable.ts';
import type { AuthStatus } from './authStatus.ts';

type AnswerOf<Leg extends keyof CoordinatorLegs> = Awaited<ReturnType<CoordinatorLegs[Leg]>>;

/** What a developer's build also lets its own pages do. No other build serves it to anybody. */
export const developmentMethods = {
  skipOnboarding: rpcMethod().noArgs,
  agentsList: rpcMethod<AnswerOf<'listAgents'>>().noArgs,
  agentsCreate: rpcMethod<AnswerOf<'createAgent'>>().args({
    name: text,
    description: text,
    harness: rpcOptional(text),
  }),
  agentsDeleteMany: rpcMethod<AnswerOf<'deleteAgents'>>().args({ ids: rpcArray(agentId) }),
  conversationOutlineGet: rpcMethod<AnswerOf<'getConversationOutline'>>().args({ id: agentId }),
  subagentsGet: rpcMethod<AnswerOf<'getSubagents'>>().args({ id: agentId }),
  /** Opens one of the app's links as if the system had brought it. */
  deepLinkEmit: rpcMethod().args({ activation: nonEmptyText }),
  devLogin: rpcMethod<AuthStatus>().args({ email: text }),
  requestWebAuthnConsent: rpcMethod<{ approved: boolean; promptId: string | null }>().noArgs,
  requestWebAuthnPin: rpcMethod<{ pin: string | null }>().args({ promptId: text }),
};

export const developmentEdge: EdgeDeclaration<typeof developmentMethods> = {
  edge: 'dev',
  methods: developmentMethods,
  hasEvents: false,
};
