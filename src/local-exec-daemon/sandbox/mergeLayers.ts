import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { findHomeFolder, unique } from './paths.ts';
import type {
  InsecurePolicy,
  PatternsByFolder,
  ReadonlyPolicy,
  ReadWritePolicy,
  SandboxPolicy,
} from './sandboxPolicy.ts';
import { fixedProtectedPaths, workspaceWriteProtections } from './readOnlyPaths.ts';

export type PolicyLayer = Partial<
  Omit<ReadWritePolicy, 'type'> & Omit<InsecurePolicy, 'type'> & Pick<SandboxPolicy, 'type'>
>;

/**
 * For a single value the last layer that has one wins: user, repository, administrator. Lists add up, and a
 * restriction that any layer switches on stays on.
 */
const LAYER_ORDER = ['perUser', 'perRepo', 'teamAdmin'] as const;
type LayerName = (typeof LAYER_ORDER)[number];
export type PolicyLayers = { [Name in LayerName]?: PolicyLayer };

export interface EffectivePolicy<Policy> {
  policy: Policy;
  debug?: { fieldSources: Record<string, LayerName> };
}

const valuesOf = <Field extends keyof PolicyLayer>(layers: PolicyLayers, field: Field) =>
  LAYER_ORDER.map((name) => layers[name]?.[field]).filter((value) => value !== undefined);

function mergerOf(layers: PolicyLayers) {
  return {
    last: <Field extends keyof PolicyLayer>(field: Field) => valuesOf(layers, field).at(-1),
    any: (field: keyof PolicyLayer) => (valuesOf(layers, field).includes(true) ? true : undefined),
    all: (field: 'additionalReadPaths' | 'additionalReadonlyPaths' | 'additionalReadwritePaths') =>
      unique(valuesOf(layers, field).flat()),
    mappings: (field: 'ignoreMapping' | 'writeProtectionMapping') =>
      mergeMappings(...valuesOf(layers, field)),
  };
}

export function mergeMappings(...mappings: (PatternsByFolder | undefined)[]): PatternsByFolder {
  const merged: PatternsByFolder = {};
  for (const [folder, patterns] of mappings.flatMap((mapping) => Object.entries(mapping ?? {})))
    merged[folder] = unique([...(merged[folder] ?? []), ...patterns]);
  return merged;
}

export const effectiveType = (layers: PolicyLayers): SandboxPolicy['type'] =>
  mergerOf(layers).last('type') ?? 'insecure_none';

export function effectiveInsecurePolicy(
  layers: PolicyLayers,
  debug = false,
): EffectivePolicy<InsecurePolicy> {
  const { last, any } = mergerOf(layers);
  const fields = withoutAbsent({
    allowlistEscalated: any('allowlistEscalated'),
    captureDenies: any('captureDenies'),
    debugOutputDir: last('debugOutputDir'),
    enableSharedBuildCache: last('enableSharedBuildCache'),
  });
  return { policy: { type: 'insecure_none', ...fields }, ...(debug && { debug: { fieldSources: {} } }) };
}

export function effectiveReadonlyPolicy(
  layers: PolicyLayers,
  debug = false,
): EffectivePolicy<ReadonlyPolicy> {
  const { last, any, all, mappings } = mergerOf(layers);
  const fields = withoutAbsent({
    disableTmpWrite: any('disableTmpWrite'),
    networkPolicyStrict: any('networkPolicyStrict') ?? last('networkPolicyStrict'),
    readBoundary: last('readBoundary'),
    additionalReadPaths: all('additionalReadPaths'),
    additionalReadonlyPaths: all('additionalReadonlyPaths'),
    networkPolicy: last('networkPolicy'),
    debugOutputDir: last('debugOutputDir'),
    captureDenies: any('captureDenies'),
    enableSharedBuildCache: last('enableSharedBuildCache'),
    ignoreMapping: mappings('ignoreMapping'),
    writeProtectionMapping: mappings('writeProtectionMapping'),
  });
  const fieldSources = Object.fromEntries(
    LAYER_ORDER.flatMap((name) =>
      Object.keys(withoutAbsent(layers[name] ?? {}))
        .filter((field) => field in fields)
        .map((field) => [field, name]),
    ),
  );
  return { policy: { type: 'workspace_readonly', ...fields }, ...(debug && { debug: { fieldSources } }) };
}

/** No layer can take away what the default protects. */
export function effectiveReadWritePolicy(layers: PolicyLayers, workspace: string): ReadWritePolicy {
  const { last, all } = mergerOf(layers);
  const defaults = defaultReadWritePolicy(workspace);
  const { policy } = effectiveReadonlyPolicy(layers);
  return {
    ...defaults,
    ...policy,
    ...withoutAbsent({ skipStatsigDefaults: last('skipStatsigDefaults') }),
    type: 'workspace_readwrite',
    additionalReadwritePaths: all('additionalReadwritePaths'),
    additionalReadonlyPaths: unique([
      ...(defaults.additionalReadonlyPaths ?? []),
      ...all('additionalReadonlyPaths'),
    ]),
    writeProtectionMapping: mergeMappings(defaults.writeProtectionMapping, policy.writeProtectionMapping),
  };
}

function defaultReadWritePolicy(workspace: string): ReadWritePolicy {
  return {
    type: 'workspace_readwrite',
    additionalReadonlyPaths: fixedProtectedPaths(findHomeFolder(), process.platform),
    writeProtectionMapping: workspaceWriteProtections(workspace),
    networkPolicyStrict: true,
  };
}
