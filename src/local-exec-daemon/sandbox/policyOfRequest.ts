import { create } from '@bufbuild/protobuf';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import {
  type SandboxPolicy as PolicyMessage,
  SandboxPolicy_ReadBoundary as ReadBoundary,
  SandboxPolicy_Type as Type,
  SandboxPolicySchema,
} from '../../proto/duzaziru/v1/agent_tools_pb.js';
import type { PolicyLayer } from './mergeLayers.ts';
import { allowsNetwork, type SandboxPolicy } from './sandboxPolicy.ts';

const POLICY_TYPES: Partial<Record<number, SandboxPolicy['type']>> = {
  [Type.INSECURE_NONE]: 'insecure_none',
  [Type.WORKSPACE_READWRITE]: 'workspace_readwrite',
  [Type.WORKSPACE_READONLY]: 'workspace_readonly',
};

export function fromSandboxPolicyMessage(message: PolicyMessage): PolicyLayer {
  const type = POLICY_TYPES[message.type];
  // This computer can't read a type that only a newer peer knows. Whatever it asks for, it isn't to run unconfined.
  if (!type) throw new Error("The command was not run: this computer doesn't know its sandbox policy.");
  const { allowAll = message.networkAccess, allowedDomains = [] } = message.networkPolicy ?? {};
  return withoutAbsent({
    type,
    allowlistEscalated: message.allowlistEscalated,
    debugOutputDir: message.debugOutputDir,
    captureDenies: message.captureDenies,
    enableSharedBuildCache: message.enableSharedBuildCache,
    networkPolicy: { allowAll, allowedDomains },
    networkPolicyStrict: message.networkPolicyStrict,
    skipStatsigDefaults: message.skipStatsigDefaults,
    readBoundary: message.readBoundary === ReadBoundary.WORKSPACE ? ('workspace' as const) : undefined,
    additionalReadPaths: message.additionalReadPaths,
    additionalReadonlyPaths: message.additionalReadonlyPaths,
    additionalReadwritePaths: message.additionalReadwritePaths,
    disableTmpWrite: message.disableTmpWrite,
  });
}

/** The reverse, for a request that this side makes. */
export function toSandboxPolicyMessage(policy: SandboxPolicy | undefined): PolicyMessage | undefined {
  if (!policy) return undefined;
  const { enableSharedBuildCache, debugOutputDir, captureDenies } = policy;
  const common = { enableSharedBuildCache, debugOutputDir, captureDenies };
  if (policy.type === 'insecure_none')
    return create(SandboxPolicySchema, {
      ...common,
      type: Type.INSECURE_NONE,
      allowlistEscalated: policy.allowlistEscalated,
    });
  const isBounded = policy.readBoundary === 'workspace';
  return create(SandboxPolicySchema, {
    ...common,
    ...(policy.type === 'workspace_readwrite'
      ? { type: Type.WORKSPACE_READWRITE, additionalReadwritePaths: policy.additionalReadwritePaths }
      : { type: Type.WORKSPACE_READONLY }),
    networkAccess: allowsNetwork(policy.networkPolicy),
    networkPolicy: policy.networkPolicy,
    networkPolicyStrict: policy.networkPolicyStrict,
    skipStatsigDefaults: policy.skipStatsigDefaults,
    additionalReadonlyPaths: policy.additionalReadonlyPaths,
    disableTmpWrite: policy.disableTmpWrite,
    readBoundary: isBounded ? ReadBoundary.WORKSPACE : ReadBoundary.UNSPECIFIED,
    additionalReadPaths: isBounded ? policy.additionalReadPaths : [],
  });
}
