/** Which backend to talk to, and as whom. */
export interface BackendEnvironment {
  readonly backendUrl: string;
  readonly stellunBackendUrl: string;
  readonly authClientId: string;
  clientSource: string;
  clientVersion: string;
  boxNamespace: string;
  clientOS: string;
}
