import { findNetworkErrorCode } from '../errors/errorCause.ts';
import { isOneOf } from '../validate/records.ts';

const CUT_OFF_CODES = ['ECONNRESET', 'EPIPE', 'UND_ERR_SOCKET'];

/**
 * Runs a request that does no harm twice, such as a read, once more if its connection ended before an answer came. A
 * connection kept from an earlier request may be long gone, which after a sleep of the computer shows only when it is
 * used.
 */
export async function repeatCutOffRead<T>(read: () => Promise<T>): Promise<T> {
  try {
    return await read();
  } catch (failure) {
    if (!isOneOf(CUT_OFF_CODES, findNetworkErrorCode(failure))) throw failure;
  }
  return read();
}
