import type { HostCore } from '../../../../main-core/hostCore.ts';
import type { QuavIdentityOptions } from './quavIdentity.ts';

/**
 * The partner's session, which only an isolated deployment has. Nobody else loads its code. Whether it is the active
 * one is known once the keyring has answered.
 */
export async function openQuavIdentity(
  core: Pick<HostCore, 'secrets' | 'texts' | 'fetch' | 'clock'> & {
    environment: Pick<HostCore['environment'], 'isolatedDeployment' | 'devIdentityKeys'>;
  },
): Promise<QuavIdentityOptions> {
  const { isolatedDeployment, devIdentityKeys } = core.environment;
  if (!isolatedDeployment) return {};
  const { backendUrl } = isolatedDeployment;
  const { createQuavIdentitySession } = await import('./identitySession.ts');
  const quavIdentitySession = createQuavIdentitySession({
    secrets: core.secrets,
    texts: core.texts.forPages,
    fetch: core.fetch,
    clock: core.clock,
    backendUrl,
    // The local cloud is backend and partner in one.
    ...(devIdentityKeys && { issuer: backendUrl.origin, pinnedJwks: devIdentityKeys }),
  });
  return {
    quavIdentitySession,
    quavIdentitySessionInitiallyActive: await quavIdentitySession.isActive(),
  };
}
