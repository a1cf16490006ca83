import { notFound } from './byteRanges.ts';
import { type MediaAddress, type MediaSource, readMediaAddress } from './mediaAddress.ts';
import { type AccountMediaGate, serveForAdmittedAccount } from './servedAccount.ts';

/** Null passes the request on to the source's next road. After the last one, nothing is found. */
export type ServeMedia = (request: Request, address: MediaAddress) => Promise<Response | null>;

export interface MediaSchemeParts {
  /** By where the media lie. Each source may have several roads, tried in order. */
  sources: Readonly<Partial<Record<MediaSource, readonly ServeMedia[]>>>;
  gate: (AccountMediaGate & MediaAdmission) | null;
}

export interface MediaAdmission {
  admitMedia(token: string | null, signal: AbortSignal): Promise<'served' | 'refused'>;
}

/** Answers the addresses under which pages load pictures, sounds and films. */
export const createMediaScheme =
  ({ sources, gate }: MediaSchemeParts) =>
  async (request: Request): Promise<Response> => {
    const address = readMediaAddress(request.url);
    if (!address) return notFound();
    const serve = async () => {
      for (const road of sources[address.source] ?? []) {
        const response = await road(request, address);
        if (response) return response;
      }
      return notFound();
    };
    const admit = async () => gate?.admitMedia(address.accountToken, request.signal) ?? 'served';
    return serveForAdmittedAccount(gate, admit, serve);
  };
