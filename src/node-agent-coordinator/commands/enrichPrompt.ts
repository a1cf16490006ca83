import { RENDERED_CARD_KINDS } from '../../contracts/coordinator/renderedCardKinds.ts';
import type { SendPromptArgs } from '../../contracts/coordinator/sendPromptArgs.ts';

/** Adds to a prompt what only this computer knows. */
export function createPromptEnrichment(deps: {
  readMachineId(): Promise<string | undefined>;
  isOnePasswordInstalled(): Promise<boolean>;
}): (args: SendPromptArgs) => Promise<SendPromptArgs> {
  return async (args) => {
    const [machineId, isInstalled] = await Promise.all([
      'machineId' in args ? undefined : deps.readMachineId(),
      'onePasswordAppInstalled' in args ? false : deps.isOnePasswordInstalled(),
    ]);
    return {
      ...args,
      ...(machineId !== undefined && { machineId }),
      ...(isInstalled && { onePasswordAppInstalled: true }),
      rendersMcpElicitationForms: true,
      renderedCardKinds: args.renderedCardKinds ?? [...RENDERED_CARD_KINDS],
    };
  };
}
