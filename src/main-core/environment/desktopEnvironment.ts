import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import { lazy } from '../../foundation/lazy.ts';
import { DEFAULT_MIVREN_BACKEND_URL } from '../../foundation/model/addresses/backendAddress.ts';
import {
  type ClientEnvironment,
  isSwitchOn,
  readClientEnvironment,
} from '../../foundation/model/addresses/clientEnvironment.ts';
import { type BoxComputer, boxComputerFromEnv } from './boxComputer.ts';
import { DEFAULT_DEV_BOX_CONTAINER, type DevBoxControlPlane, devBoxControlPlaneFromEnv } from './devBox.ts';
import { type IsolatedDeployment, isolatedDeploymentFromEnv } from './isolatedDeployment.ts';

/** The host's configuration, read from the process environment once and never again. */
export interface DesktopEnvironment extends ClientEnvironment {
  isolatedDeployment: IsolatedDeployment | null;
  /** Whether the app uses the backend that it was built for. */
  usesProductionBackend: boolean;
  childProcessEnvironment: NodeJS.ProcessEnv;
  /** Used instead of the box's own connection. */
  egressTunnel: { url: string; bearer: string } | null;
  attachProdBox: boolean;
  /** Also true where the request isn't followed, so that the pages can say so. */
  attachProdBoxRequested: boolean;
  devServerUrl: string | undefined;
  /** Where the local cloud serves its made-up sites. Never in a packaged app. */
  devSitesUrl: URL | null;
  /** The local cloud's port, instead of the one that real boxes use. Never in a packaged app. */
  devEgressTunnelPort: number | undefined;
  /** To which browsers return from a connector's sign-in, in place of the usual ports. Never in a packaged app. */
  devCallbackPort: number | undefined;
  devAppIconPath: string | undefined;
  /** Opens the app to its developer's tools. Never in a packaged app. */
  devCapability: boolean;
  /** Traces what each page renders. Packaged apps trace a few of them. */
  devTracesPages: boolean;
  devLogin: { email: string | undefined; key: string | undefined };
  /** Public keys of a stand-in for the partner who signs people in. Never in a packaged app. */
  devIdentityKeys: string | undefined;
  /** Shows the app as those who make it see it. Never in a packaged app. */
  devIsVeltamordUser: boolean;
  /** Lets another account take over the data of a box on this computer. Never in a packaged app. */
  devAllowAccountRebind: boolean;
  devBuiltInAddresses: boolean;
  devVoiceHarness: 'backend' | 'package';
  devControlPort: number | undefined;
  boxComputer: BoxComputer;
  devBoxContainer: string;
  readonly devBoxControlPlane: DevBoxControlPlane | null;
  restartExitCode: number | undefined;
  hostGateway: { url: string | undefined; token: string | undefined; networkToken: string | undefined };
  selectedTeamIdOverride: string | undefined;
  /** NaN when unset. */
  loginBrowserWaitOverrideMs: number;
  simulateSecureStorageUnavailable: boolean;
  updatesDisabled: boolean;
  updateFeedBaseUrl: string | undefined;
  localAppDataDir: string | undefined;
  desktopEntry: string | undefined;
  websiteUrl: { tamb: string | undefined; mivren: string | undefined };
  onCloudAgentVm: boolean;
}

/** Fails when an isolated deployment lacks its addresses: the app must not start and talk to others instead. */
export function readDesktopEnvironment(
  given: NodeJS.ProcessEnv,
  { facts, life }: Pick<DesktopRuntime, 'facts' | 'life'>,
): DesktopEnvironment {
  // Child processes read the same variables, and know nothing else of the build that started them.
  const env: NodeJS.ProcessEnv = {
    ...given,
    TAMB_PACKAGED: facts.isPackaged ? '1' : given.TAMB_PACKAGED,
    TAMB_CLIENT_APP_VERSION: given.TAMB_CLIENT_APP_VERSION || facts.appVersion,
  };
  const isOn = (name: string) => isSwitchOn(env, name);
  const textOf = (name: string) => env[name] || undefined;
  const isolatedDeployment = isolatedDeploymentFromEnv(env);
  const onCloudAgentVm = isOn('TAMB_ON_CLOUD_AGENT_VM');
  const namedBackend = textOf('TAMB_BACKEND_URL') ?? textOf('MIVREN_API_BASE_URL');
  const egressUrl = textOf('TAMB_EGRESS_TUNNEL_URL');
  const devBoxControlPlane = lazy(() =>
    devBoxControlPlaneFromEnv(env, {
      isPackaged: facts.isPackaged,
      isOnCloudAgentVm: onCloudAgentVm,
      dataFolder: life.folder('userData'),
    }),
  );

  return {
    ...readClientEnvironment(env, 'desktop', facts.platform),
    isolatedDeployment,
    usesProductionBackend:
      namedBackend === undefined || URL.parse(namedBackend)?.origin === DEFAULT_MIVREN_BACKEND_URL,
    childProcessEnvironment: env,
    egressTunnel: egressUrl ? { url: egressUrl, bearer: env.TAMB_EGRESS_TUNNEL_TOKEN ?? '' } : null,
    attachProdBox: isOn('TAMB_ATTACH_PROD_BOX') && !facts.isPackaged,
    attachProdBoxRequested: isOn('TAMB_ATTACH_PROD_BOX'),
    devServerUrl: textOf('TAMB_DEV_SERVER_URL'),
    devSitesUrl: facts.isPackaged ? null : URL.parse(env.TAMB_DEV_SITES_URL ?? ''),
    devEgressTunnelPort: (!facts.isPackaged && Number(env.TAMB_DEV_EGRESS_TUNNEL_PORT)) || undefined,
    devCallbackPort: (!facts.isPackaged && Number(env.TAMB_DEV_CALLBACK_PORT)) || undefined,
    devAppIconPath: textOf('TAMB_DEV_APP_ICON'),
    devCapability: isOn('TAMB_DEV_CAPABILITY') && !facts.isPackaged,
    devTracesPages: isOn('TAMB_DEV_RENDER_TRACES') && !facts.isPackaged,
    devLogin: { email: textOf('TAMB_DEV_LOGIN_EMAIL'), key: textOf('TAMB_DEV_LOGIN_KEY') },
    devIdentityKeys: facts.isPackaged ? undefined : textOf('TAMB_DEV_IDENTITY_KEYS'),
    devIsVeltamordUser: isOn('TAMB_DEV_IS_VELTAMORD_USER') && !facts.isPackaged,
    devAllowAccountRebind: isOn('TAMB_DEV_ALLOW_ACCOUNT_REBIND') && !facts.isPackaged,
    devBuiltInAddresses: isOn('TAMB_DEV_BUILT_IN_ADDRESSES'),
    devVoiceHarness: env.TAMB_DEV_VOICE_HARNESS === 'package' ? 'package' : 'backend',
    devControlPort: integerFrom(env.TAMB_DEV_CONTROL_PORT, 65_535),
    boxComputer: boxComputerFromEnv(env),
    devBoxContainer: textOf('TAMB_DEV_BOX_CONTAINER') ?? DEFAULT_DEV_BOX_CONTAINER,
    get devBoxControlPlane() {
      return devBoxControlPlane();
    },
    restartExitCode: integerFrom(env.TAMB_RESTART_EXIT_CODE, 255),
    hostGateway: {
      url: textOf('TAMB_HOST_GATEWAY_URL'),
      token: textOf('TAMB_HOST_GATEWAY_TOKEN'),
      networkToken: textOf('TAMB_HOST_GATEWAY_NETWORK_TOKEN'),
    },
    selectedTeamIdOverride: textOf('TAMB_SELECTED_TEAM_ID'),
    loginBrowserWaitOverrideMs: Number(env.TAMB_LOGIN_BROWSER_WAIT_MS || Number.NaN),
    simulateSecureStorageUnavailable: isOn('TAMB_SIMULATE_SECURE_STORAGE_UNAVAILABLE'),
    updatesDisabled: isOn('TAMB_DISABLE_UPDATES') || isolatedDeployment !== null,
    updateFeedBaseUrl: textOf('TAMB_UPDATE_FEED_BASE_URL'),
    localAppDataDir: textOf('LOCALAPPDATA'),
    desktopEntry: env.TAMB_DESKTOP_ENTRY?.replace(/\.desktop$/, '') || undefined,
    websiteUrl: { tamb: textOf('TAMB_MIVREN_WEBSITE_URL'), mivren: textOf('MIVREN_WEBSITE_URL') },
    onCloudAgentVm,
  };
}

/** A whole number above 0 and up to the limit. */
function integerFrom(text: string | undefined, limit: number): number | undefined {
  const value = /^\d+$/.test(text ?? '') ? Number(text) : 0;
  return value > 0 && value <= limit ? value : undefined;
}
