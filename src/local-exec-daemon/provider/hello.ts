import type { MessageInitShape } from '@bufbuild/protobuf';
import type { OrvoBotUserComputerHelloSchema } from '../../proto/duzaziru/v1/user_computer_pb.js';
import type { LocalExecutor, LocalToolList } from '../executor/executorContract.ts';

export type Hello = MessageInitShape<typeof OrvoBotUserComputerHelloSchema>;

/** What may change while the daemon runs. */
export interface HelloInputs {
  standing: string;
  supervised: boolean;
  serverAuthoritative: boolean;
  localTools: LocalToolList;
}

const MESSAGES_OP_GENERATION = 1;

/** What isn't offered stays unset. */
export function helloOf(
  executor: LocalExecutor,
  variant: string,
  { localTools, ...inputs }: HelloInputs,
): Hello {
  const { computerUse, device } = localTools;
  const hasMessages = executor.messages.available;
  const offersAppConsent =
    computerUse.length > 0 || device.some(({ toolId }) => executor.deviceToolOffersAppConsent(toolId));
  return {
    label: executor.computerLabel,
    localRoot: executor.root,
    terminalsFolder: executor.terminalsFolder,
    variant,
    ...inputs,
    capabilities: {
      ...(hasMessages && { messagesOp: true }),
      ...((hasMessages || offersAppConsent) && { localStandingGrants: true }),
      ...(offersAppConsent && { localToolAppConsent: true, localToolGrantSeen: true }),
      messagesOpGeneration: MESSAGES_OP_GENERATION,
      aiToolSetup: true,
      mobileLocalTools: [...computerUse.map((toolId) => ({ toolId, state: 'ready' })), ...device],
      localToolHelperName: executor.localToolHelperName(),
    },
  };
}
