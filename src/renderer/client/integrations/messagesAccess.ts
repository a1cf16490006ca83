import type {
  MessagesCapabilities,
  MessagesGrant,
} from '../../../contracts/host/methods/devicePermissions.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { hostRefusal } from '../transport/failures.ts';

const action = 'send-imessage';

/** What Bots may do with Messages and Mail on this Mac. Elsewhere every read is `unavailable`. */
export function createMessagesAccessStore(deps: HostReadDeps & { onEnablementWritten(): void }) {
  const { desktop } = deps;
  const canGrantHere = desktop.initialEnvironment.platform === 'mac';
  const onMac = async <T>(call: () => Promise<T>) => {
    if (!canGrantHere) throw hostRefusal(failureCodes.unavailable, 'Messages needs a Mac.');
    return call();
  };
  const read = <T>(operation: string, call: () => Promise<T>) =>
    createHostResource<T>(deps, {
      domain: 'permissions',
      operation,
      read: () => onMac(call),
      quietRevalidation: { isSameValue: structuralEquals },
    });
  const reads = {
    enablement: read('getCurrentMachineMessagesEnabled', () => desktop.getCurrentMachineMessagesEnabled()),
    capabilities: read('getMessagesCapabilities', () => desktop.getMessagesCapabilities()),
    permissions: read('checkMessagesPermissions', () => desktop.checkMessagesPermissions({})),
    sendStanding: read(
      'getLocalToolActionGrant',
      async () => (await desktop.getLocalToolActionGrant({ action })).granted,
    ),
    macMailSendEnabled: read('getMacMailSendEnabled', () => desktop.getMacMailSendEnabled()),
    allowedRecipients: read('listMessagesAllowedRecipients', () => desktop.listMessagesAllowedRecipients()),
  };
  const { enablement, capabilities, permissions, sendStanding, macMailSendEnabled, allowedRecipients } =
    reads;
  const isEnablementWritePending = createCell(false, { name: 'messages-enablement-write' });
  const isOn = () => shownValue(enablement.snapshots.get()) === true;

  /** Messages is on for this Mac exactly while one of its capabilities is. */
  async function setCapabilities(wanted: MessagesCapabilities) {
    await enablement.load();
    await capabilities.write(() => desktop.setMessagesCapabilities(wanted));
    const messagesEnabled = wanted.read || wanted.send;
    if (messagesEnabled !== isOn()) {
      isEnablementWritePending.set(true);
      await enablement
        .write(() => desktop.updateCurrentMachineMessagesEnabled({ messagesEnabled }))
        .finally(() => isEnablementWritePending.set(false));
      deps.onEnablementWritten();
    }
    // When sending is turned off, the host also drops the permission to text without asking.
    if (!wanted.send) await Promise.all([sendStanding.refresh(), allowedRecipients.refresh()]);
  }
  const grant = (prompt: MessagesGrant) => () =>
    permissions.write(() => onMac(() => desktop.checkMessagesPermissions({ prompt })));

  return {
    ...combineLifecycles(...Object.values(reads)),
    ...reads,
    canGrantHere,
    isEnablementWritePending,
    setCapabilities,
    async turnOnCapability(capability: keyof MessagesCapabilities) {
      await Promise.all([enablement.load(), capabilities.load()]);
      const now = effectiveCapabilitiesOf(isOn(), shownValue(capabilities.snapshots.get()));
      await setCapabilities({ ...now, [capability]: true });
    },
    setSendStanding: (granted: boolean) =>
      sendStanding.write(async () => {
        const { stored } = await desktop.setLocalToolActionGrant({ action, granted });
        if (!stored) throw hostRefusal('messages/standing-not-stored', 'The setting was not stored.');
        return granted;
      }),
    setMacMailSendEnabled: (enabled: boolean) =>
      macMailSendEnabled.write(() => desktop.setMacMailSendEnabled({ enabled })),
    revokeAllowedRecipient: (recipient: string) =>
      allowedRecipients.write(() => desktop.revokeMessagesAllowedRecipient({ recipient })),
    grantAutomation: grant('automation'),
    grantFullDiskAccess: grant('fullDiskAccess'),
    grantContacts: grant('contacts'),
  };
}

/** The stored flags count only while Messages is on for this Mac. */
export const effectiveCapabilitiesOf = (
  isOn: boolean,
  stored: MessagesCapabilities | undefined,
): MessagesCapabilities => (isOn && stored ? stored : { read: false, send: false });
