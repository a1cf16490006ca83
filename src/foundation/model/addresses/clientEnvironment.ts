import { lazy } from '../../lazy.ts';
import { isHttpExternalUrl } from '../../validate/webUrl.ts';
import { DEFAULT_MIVREN_BACKEND_URL, isDevSessionBackend } from './backendAddress.ts';

/** Which backend to talk to, and as whom. */
export interface BackendEnvironment {
  /** Throws when the configured address can't be used. */
  readonly backendUrl: string;
  readonly stellunBackendUrl: string;
  readonly authClientId: string;
  clientSource: string;
  clientVersion: string;
  boxNamespace: string;
  clientOS: string;
}

/** Empty for the build that everybody gets. */
export type BuildVariant = '' | 'lab' | 'dev';

/** What every process of the app reads from its environment in the same way. */
export interface ClientEnvironment {
  backend: BackendEnvironment;
  rawBackendUrl: string | undefined;
  authClientIdOverride: string | undefined;
  packaged: boolean;
  labBuild: boolean;
  variant: BuildVariant;
  telemetryDisabled: boolean;
  analyticsOptedOut: boolean;
  analyticsDebug: boolean;
  featureGateOverrides: ReadonlyMap<string, boolean>;
  /** JSON text. */
  dynamicConfigOverrides: string | undefined;
  groupChatDiscouragementExperimentOverride: string | undefined;
}

type Env = Readonly<Record<string, string | undefined>>;

/** Every switch is on for "1" alone. An empty text counts as unset. */
export const isSwitchOn = (env: Env, name: string): boolean => env[name] === '1';

export function readClientEnvironment(env: Env, clientSource: string, platform: string): ClientEnvironment {
  const packaged = isSwitchOn(env, 'TAMB_PACKAGED');
  const labBuild = isSwitchOn(env, 'TAMB_LAB');
  const variant = labBuild ? 'lab' : packaged ? '' : 'dev';
  const telemetryDisabled = isSwitchOn(env, 'TAMB_DISABLE_TELEMETRY');
  return {
    backend: readBackend(env, clientSource, platform, variant),
    rawBackendUrl: env.TAMB_BACKEND_URL || undefined,
    authClientIdOverride: env.TAMB_AUTH_CLIENT_ID || undefined,
    packaged,
    labBuild,
    variant,
    telemetryDisabled,
    analyticsOptedOut: telemetryDisabled || isSwitchOn(env, 'TAMB_DISABLE_ANALYTICS'),
    analyticsDebug: isSwitchOn(env, 'TAMB_ANALYTICS_DEBUG'),
    featureGateOverrides: parseGateOverrides(env.TAMB_FEATURE_GATE_OVERRIDES ?? ''),
    dynamicConfigOverrides: env.TAMB_DYNAMIC_CONFIG_OVERRIDES || undefined,
    groupChatDiscouragementExperimentOverride:
      env.TAMB_GROUP_CHAT_DISCOURAGEMENT_EXPERIMENT_OVERRIDE?.trim() || undefined,
  };
}

/** What every request to the backend says of the app that sends it. */
export const getTambBackendClientHeaders = (backend: BackendEnvironment): Record<string, string> => ({
  'x-mivren-client-source': backend.clientSource,
  'x-mivren-client-version': backend.clientVersion,
  'x-mivren-client-os': backend.clientOS,
  ...(backend.boxNamespace && { 'x-mivren-box-namespace': encodeURIComponent(backend.boxNamespace) }),
});

function readBackend(
  env: Env,
  clientSource: string,
  clientOS: string,
  variant: BuildVariant,
): BackendEnvironment {
  const backendUrl = lazy(() => {
    const url = env.TAMB_BACKEND_URL || env.MIVREN_API_BASE_URL || DEFAULT_MIVREN_BACKEND_URL;
    if (!isHttpExternalUrl(url))
      throw new TypeError('The configured backend URL must begin with http:// or https://');
    return url;
  });
  // Any other host name derived from the backend's might belong to somebody else.
  const stellunBackendUrl = lazy(() => env.MIVREN_STELLUN_BACKEND_URL || backendUrl());
  const authClientId = lazy(() => env.TAMB_AUTH_CLIENT_ID || authClientIdOf(backendUrl()));
  const namespace = env.TAMB_BOX_OWNER_NAMESPACE || variant;
  return {
    get backendUrl() {
      return backendUrl();
    },
    get stellunBackendUrl() {
      return stellunBackendUrl();
    },
    get authClientId() {
      return authClientId();
    },
    clientSource,
    clientVersion: versionWithOrigin(env.TAMB_CLIENT_APP_VERSION || '0.0.0', namespace),
    // An isolated deployment holds no other builds' boxes, so there is nothing to keep apart.
    boxNamespace: isSwitchOn(env, 'TAMB_ISOLATED_DEPLOYMENT')
      ? (env.TAMB_BOX_OWNER_NAMESPACE ?? '')
      : namespace,
    clientOS,
  };
}

/** Build metadata tells the builds apart, and no comparison of versions takes it into account. */
const versionWithOrigin = (version: string, namespace: string): string =>
  namespace && !version.includes('+') ? `${version}+${namespace.replaceAll(/[^0-9A-Za-z-]/g, '-')}` : version;

const authClientIdOf = (backendUrl: string): string =>
  isDevSessionBackend(backendUrl) ? 'orvo-bot-desktop-dev' : 'orvo-bot-desktop';

/** Such as "tamb_mcp_apps=true,tamb_desktop_mount=false". */
function parseGateOverrides(text: string): ReadonlyMap<string, boolean> {
  const entries = text.split(',').map((entry) => entry.split('=').map((part) => part.trim()));
  return new Map(
    entries.flatMap(([name, value]) =>
      name && (value === 'true' || value === 'false') ? [[name, value === 'true'] as const] : [],
    ),
  );
}
