import type { HostCore } from '../../../../main-core/hostCore.ts';
import type { ClockLead } from '../../backend/clockLead.ts';
import { identityIssuerOf } from './identityIssuer.ts';
import type { QuavIdentityOptions } from './quavIdentity.ts';

/**
 * The partner's session, which only an isolated deployment has. Nobody else loads its code. Whether it is the active
 * one is known once the keyring has answered.
 */
export async function openQuavIdentity(
  core: Pick<HostCore, 'secrets' | 'texts' | 'fetch' | 'clock'> & {
    environment: Pick<HostCore['environment'], 'isolatedDeployment' | 'devIdentityKeys'>;
  },
  clockLead: ClockLead,
): Promise<QuavIdentityOptions> {
  const { isolatedDeployment, devIdentityKeys } = core.environment;
  if (!isolatedDeployment) return {};
  const { backendUrl } = isolatedDeployment;
  const { createQuavIdentitySession } = await import('./identitySession.ts');
  // The local cloud is backend and partner in one.
  const issuer = devIdentityKeys ? backendUrl.origin : identityIssuerOf(backendUrl);
  const quavIdentitySession = createQuavIdentitySession({
    secrets: core.secrets,
    texts: core.texts.forPages,
    fetch: clockLead.listenTo(core.fetch, issuer ?? backendUrl.origin),
    // By a clock that is hours off, every new token would seem expired or not valid yet.
    clock: { ...core.clock, now: clockLead.backendNow },
    backendUrl,
    ...(issuer && { issuer }),
    ...(devIdentityKeys && { pinnedJwks: devIdentityKeys }),
  });
  return {
    quavIdentitySession,
    quavIdentitySessionInitiallyActive: await quavIdentitySession.isActive(),
  };
}
