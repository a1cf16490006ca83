import { TambDomainError } from '../../../foundation/errors/domainError.ts';

/** How the host reaches the object store. Its addresses are signed, so nothing of the account goes there. */
export interface StoreAccess {
  fetch: typeof globalThis.fetch;
  /** For a backend that is itself reached by plain HTTP. */
  allowInsecureUrls: boolean;
}

export class StoreStatusError extends TambDomainError {
  override name = 'StoreStatusError';
  readonly status: number;
  readonly code: string;

  constructor(status: number) {
    super(`The attachment store answered ${status}`);
    this.status = status;
    this.code = `HTTP_${status}`;
  }
}

export function isFetchable(
  url: string,
  { allowInsecureUrls }: Pick<StoreAccess, 'allowInsecureUrls'>,
): boolean {
  const protocol = URL.parse(url)?.protocol;
  return protocol === 'https:' || (allowInsecureUrls && protocol === 'http:');
}
