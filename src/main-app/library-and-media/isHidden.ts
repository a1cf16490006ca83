import { Code } from '@connectrpc/connect';
import { isConnectError } from '../accounts/backend/connectErrors.ts';

/** The backend doesn't show the page to this user, or has none. */
export const isHidden = (error: unknown): boolean =>
  isConnectError(error, Code.NotFound, Code.PermissionDenied);
