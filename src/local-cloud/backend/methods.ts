import type { DescMethodUnary, DescService } from '@bufbuild/protobuf';
import {
  Code,
  ConnectError,
  createContextKey,
  type HandlerContext,
  type MethodImpl,
  type ServiceImpl,
} from '@connectrpc/connect';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { CloudAccount } from '../world/accounts.ts';

export type BackendMethods = readonly { method: DescMethodUnary; answer: MethodImpl<DescMethodUnary> }[];

type BackendService =
  | 'AgentStoreService'
  | 'AiService'
  | 'AnalyticsService'
  | 'DashboardService'
  | 'InferenceService'
  | 'KestruneService'
  | 'OrvoBotService';

/** Serves some methods of a family. Those left out are refused as unimplemented, under their name. */
export function backendMethods<Family extends DescService>(
  service: BackendService,
  family: Family,
  implementation: Partial<ServiceImpl<Family>>,
): BackendMethods {
  const served = serviceOf(`duzaziru.v1.${service}`, family) as DescService;
  return served.methods.flatMap((method) => {
    const answer = (implementation as Record<string, MethodImpl<DescMethodUnary> | undefined>)[
      method.localName
    ];
    return answer ? [{ method: method as DescMethodUnary, answer }] : [];
  });
}

export const callerKey = createContextKey<CloudAccount | undefined>(undefined);

/** The account whose bearer the call carried. */
export function callerOf(context: HandlerContext): CloudAccount {
  const account = context.values.get(callerKey);
  if (!account) throw new ConnectError('Sign in first.', Code.Unauthenticated);
  return account;
}
