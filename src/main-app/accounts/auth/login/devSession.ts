import { TambDomainError } from '../../../../foundation/errors/domainError.ts';
import { isDevSessionBackend } from '../../../../foundation/model/addresses/backendAddress.ts';

export class TambDevLoginError extends TambDomainError {
  override name = 'TambDevLoginError';
}

/** Where a developer's backend gives a session without a sign-in. */
export function createDevSessionTokenUrl(backendUrl: string, { email }: { email?: string } = {}): URL {
  const backend = URL.parse(backendUrl);
  if (!backend) throw new TambDevLoginError('refusing dev-login against invalid backend URL');
  if (!isDevSessionBackend(backend))
    throw new TambDevLoginError(
      `refusing dev-login against non-dev backend ${backend.protocol}//${backend.host}`,
    );
  const url = new URL('/auth/mivren_dev_session_token', backend.origin);
  const address = email?.trim();
  if (address) url.searchParams.set('email', address);
  return url;
}
