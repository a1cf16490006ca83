import { create } from '@bufbuild/protobuf';
import { reflect } from '@bufbuild/protobuf/reflect';
import { Code, ConnectError, type Interceptor, type UnaryRequest } from '@connectrpc/connect';
import { tokenSubjectScope } from '../../../foundation/model/accounts/accountScope.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { raceWithAbort } from '../../../foundation/timing/abort.ts';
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

/** These calls name what they write, and a repeat writes the same. */
const ADDITIONS: readonly string[] = [
  'AcceptOrvoBotAgentAccessInvite',
  'AttachOrvoBotAgentDelegatedCredential',
  'CancelTambBoxUpgrade',
  'CreateOrvoBotAgentFromTemplate',
  'InstallUserPlugin',
  'LeaveOrvoBotMessagingGroup',
  'MarkOrvoBotAgentTaskDone',
  'PromoteOrvoBotMemoriesToTeam',
  'PublishPlugin',
  'PutOrvoBotSecret',
  'RescheduleTambBoxUpgrade',
  'ScheduleTambBoxUpgrade',
  'SetMcpConfig',
  'SetOrvoBotAgentAutoReview',
  'SetOrvoBotAgentDraftingDisabled',
  'SetOrvoBotAgentPluginVariables',
  'SetOrvoBotAgentRoutineEnabled',
  'SetOrvoBotAgentTaskPinned',
  'SetOrvoBotAgentVisibility',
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

/** Writes to the same target go out one after the other, or a repeat could undo a newer one. */
const turns = createKeyedTaskQueue();

/**
 * Names what a call writes: the account, the call's name without its verb, and the ids that the request begins with.
 */
const targetOf = ({ method, message, header }: UnaryRequest): string => {
  const account = tokenSubjectScope(header.get('authorization')?.replace(/^Bearer /, ''));
  const [first, second] = method.input.fields;
  const hasId = first?.fieldKind === 'scalar' && /id(?:entifier)?$/.test(first.name);
  // A part, such as one of a Bot's files. An optional id, such as that of its voice, is itself what is written.
  const hasPart =
    hasId &&
    second?.fieldKind === 'scalar' &&
    !second.proto.proto3Optional &&
    /id$|^name$|^path$/.test(second.name);
  const request = reflect(method.input, message);
  const names = [hasId && request.get(first), hasPart && request.get(second)];
  return [account, method.name.replace(/^[A-Z][a-z]+/, ''), ...names].join(' ');
};

/**
 * Repeats a write whose answer was lost, if that does no harm: the first may have arrived, and the user would hear that
 * it failed. What the repeat finds gone has been removed, and what it finds there has been added.
 */
export const repeatLostWrites: Interceptor = (next) => async (request) => {
  const { name } = request.method;
  const isRemoval = REMOVAL.test(name) && !SENT_ONCE.includes(name);
  if (request.stream || !(isRemoval || ADDITIONS.includes(name))) return next(request);
  const { service, method } = request;
  const send = async () => {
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
      return { stream: false, service, method, ...headers, message: create(method.output) } as const;
    }
  };
  return raceWithAbort('backend-write', request.signal, () => turns.run(targetOf(request), send));
};
