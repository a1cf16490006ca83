import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { BackendEnvironment } from '../../../foundation/model/addresses/clientEnvironment.ts';

/** All that readings and services know of the sign-in. Clients are made from it. */
export interface BackendAccess {
  backend: BackendEnvironment;
  /** Fetches with the host's proxy, certificates and deployment. */
  fetch: typeof globalThis.fetch;
  getAccessToken(options: { backendUrl: string }): Promise<string>;
  /** Id of the selected team. With a scope, fails or is undefined once another account is signed in. */
  getTeamId(options?: { expectedAccountScope?: AccountScope }): Promise<number | undefined>;
  getMachineId(): Promise<string>;
  /** Called with a token that the backend refused although it seemed valid. Nobody waits for it. */
  onUnauthenticatedResponse?(refused: { backendUrl: string; accessToken: string }): void;
}

export interface FeatureGates {
  checkFeatureGate(name: string, options?: { disableExposureLog?: boolean }): boolean;
  subscribe(fn: () => void): () => void;
}
