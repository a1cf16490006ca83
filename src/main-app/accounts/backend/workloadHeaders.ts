/** Tells for whom and for what a model is asked. */
export interface InferenceRequestContext {
  inferenceProxyJwt?: string;
  workload: string;
  jobId: string;
  user: string;
  trafficType?: string;
  provider429RetryPolicy?: string;
  evalConfigOverrides?: Readonly<Record<string, unknown>>;
}

export interface Workload {
  featureGateOverrides?: ReadonlyMap<string, boolean>;
  /** Facts of the work that the calls belong to, by names in kebab-case. */
  lineage?: Readonly<Record<string, string>>;
  inferenceRequestContext?: InferenceRequestContext;
}

export const workloadHeaders = ({
  featureGateOverrides,
  lineage = {},
  inferenceRequestContext,
}: Workload): Record<string, string> => ({
  ...(featureGateOverrides?.size && {
    'x-dev-experiment-overrides': JSON.stringify({ featureFlags: Object.fromEntries(featureGateOverrides) }),
  }),
  ...Object.fromEntries(Object.entries(lineage).map(([fact, value]) => [`x-mivren-lineage-${fact}`, value])),
  ...(inferenceRequestContext && inferenceHeaders(inferenceRequestContext)),
});

function inferenceHeaders(context: InferenceRequestContext): Record<string, string> {
  const { workload, jobId, user, trafficType, provider429RetryPolicy, evalConfigOverrides = {} } = context;
  const jwt = context.inferenceProxyJwt?.trim() ?? '';
  return {
    // One that begins with "$" is the name of a variable that nobody has set.
    ...(jwt && !jwt.startsWith('$') && { 'x-inference-authentication-jwt': jwt }),
    'x-mivren-workload': workload,
    'x-mivren-workload-job-id': jobId,
    'x-mivren-workload-user': user,
    ...(trafficType && { 'x-mivren-traffic-type': trafficType }),
    ...(provider429RetryPolicy && { 'x-mivren-provider-429-retry-policy': provider429RetryPolicy }),
    ...(Object.keys(evalConfigOverrides).length > 0 && {
      'x-mivren-eval-config-overrides': JSON.stringify(evalConfigOverrides),
    }),
  };
}
