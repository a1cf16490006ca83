import { create } from '@bufbuild/protobuf';
import { Code, ConnectError, type Interceptor } from '@connectrpc/connect';
import { isConnectError } from './connectErrors.ts';

const REMOVAL = /^(?:Delete|Remove|Revoke|Unlink)[A-Z]|^(?:UninstallUserPlugin|UnpublishPlugin)$/;
/**
 * The answer of the first says whether this very call has removed anything. The others decide who has access, which
 * another manager may have changed since: the pages look at the list instead.
 */
const SENT_ONCE: readonly string[] = [
  'UnlinkMicrosoftTeamsAccount',
  'RemoveOrvoBotAgentAccessPrincipal',
  'RemoveOrvoBotAgentManager',
  'RemoveOrvoBotRoomPeople',
  'RevokeOrvoBotAgentAccessInvite',
];

/**
 * They name what they write, and write the same the second time. Their callers send them one after the other, or a
 * repeat could undo a newer one.
 */
const ADDITIONS: readonly string[] = [
  'AcceptOrvoBotAgentAccessInvite',
  'AttachOrvoBotAgentDelegatedCredential',
  'CreateOrvoBotAgentFromTemplate',
  'InstallUserPlugin',
  'LeaveOrvoBotMessagingGroup',
  'MarkOrvoBotAgentTaskDone',
  'PromoteOrvoBotMemoriesToTeam',
  'PublishPlugin',
  'PutOrvoBotSecret',
  'SetMcpConfig',
  'SetOrvoBotAgentAutoReview',
  'SetOrvoBotAgentDraftingDisabled',
  'SetOrvoBotAgentPluginVariables',
  'SetOrvoBotAgentRoutineEnabled',
  'SetOrvoBotAgentVoice',
  'SetOrvoBotLibraryPin',
  'SetOrvoBotMcpToolPermissions',
  'SetOrvoConnectorEnabled',
  'ShareOrvoBotAgentInPlace',
  'UpdateAccountName',
  'UpdateOrvoBotConnectorSharedSpaceAllowlist',
  'UpdateProfilePhoto',
  'UpdateTambMachineLabel',
  'UpdateUserPluginInstall',
];

/** The line broke before or during the answer. */
export const isAnswerLost = (error: unknown) =>
  error instanceof ConnectError && error.cause instanceof TypeError;

/**
 * Sends a write whose answer was lost once more, if that does no harm: the first may have arrived, and the user would
 * hear that it failed. What isn't there any more has been removed, and what is there already has been added.
 */
export const repeatLostWrites: Interceptor = (next) => async (request) => {
  const { name } = request.method;
  const isRemoval = REMOVAL.test(name) && !SENT_ONCE.includes(name);
  if (request.stream || !(isRemoval || ADDITIONS.includes(name))) return next(request);
  const { service, method } = request;
  try {
    return await next(request);
  } catch (error) {
    if (!isAnswerLost(error) || request.signal.aborted) throw error;
  }
  try {
    return await next(request);
  } catch (error) {
    const isDone = isConnectError(error, isRemoval ? Code.NotFound : Code.AlreadyExists);
    // An answer that tells what there is now can't be made up.
    if (!isDone || method.output.fields.length > 0) throw error;
    const headers = { header: new Headers(), trailer: new Headers() };
    return { stream: false, service, method, ...headers, message: create(method.output) };
  }
};
