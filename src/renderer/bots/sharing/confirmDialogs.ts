import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { ShareConfirmKind, ShareSubject } from '../../client/sharing/vocabulary.ts';
import type { ConfirmSpec } from '../../platform/app-kit/dialog/ask.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { text } from './change/messages.ts';

type Wording = [title: MessageId, description: MessageId, confirmLabel: MessageId];

const wordings: Readonly<Record<ShareConfirmKind, Wording>> = {
  'make-private': [text.makePrivateTitle, text.makePrivateDescription, text.limitAccess],
  'only-you': [text.onlyYouTitle, text.onlyYouDescription, text.makePrivate],
  unpublish: [text.unpublishTitle, text.unpublishDescription, text.unpublish],
  'remove-access': [text.removeTitle, text.removePersonDescription, text.remove],
  'add-manager': [text.addManagerTitle, text.managerDescription, text.makeManager],
  'everyone-in-manager': [text.everyoneInManagerTitle, text.managerDescription, text.makeManagers],
  'remove-manager': [text.removeManagerTitle, text.removeManagerDescription, text.removeManager],
  'everyone-manager': [text.everyoneInManagerTitle, text.managerDescription, text.makeManagers],
};

/** For users who remove their own access or role. */
const ownWordings: Partial<typeof wordings> = {
  'remove-access': [text.removeSelfTitle, text.removeSelfDescription, text.remove],
  'remove-manager': [text.stopManagingTitle, text.stopManagingDescription, text.stopManaging],
};

const GRANTING: readonly ShareConfirmKind[] = ['add-manager', 'everyone-in-manager', 'everyone-manager'];

export function shareConfirmDialogOf(
  say: Texts['say'],
  kind: ShareConfirmKind,
  {
    subject,
    teamName,
    endsManaging = false,
  }: { subject: ShareSubject; teamName: string; endsManaging?: boolean },
): ConfirmSpec {
  const [title, description, confirmLabel] = (subject.isViewer && ownWordings[kind]) || wordings[kind];
  const values = { name: kind === 'everyone-manager' ? teamName : subject.name, teamName };
  const isRemoval = kind === 'remove-access';
  const isGranting = GRANTING.includes(kind);
  const sentences = [
    isRemoval && subject.isGroup
      ? text.removeGroupDescription
      : kind === 'make-private' && endsManaging
        ? text.endTeamManagingDescription
        : description,
    ...(isRemoval && endsManaging
      ? [subject.isViewer ? text.stopManagingDescription : text.removeManagerDescription]
      : []),
  ];
  return {
    title: say(title, values),
    description: joinPhrasePieces(
      texts.get().locale,
      sentences.map((sentence) => say(sentence, values)),
    ),
    confirmLabel: say(confirmLabel),
    pendingLabel: say(text.saving),
    cancelLabel: say(text.cancel),
    destructive: !isGranting,
    initialFocus: isGranting ? 'surface' : 'confirm',
  };
}
