import { useAlert } from '../../../client/notices/useAlert.ts';
import { useKeyedStoreRead } from '../../../client/reads/useStoreRead.ts';
import { shareFailureText } from '../../../client/sharing/shareFailureText.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SharePersonAvatar } from '../picker/shareAvatars.tsx';
import { RemoveButton } from '../team-access/RemoveButton.tsx';
import { ShareRow, ShareSectionLabel, usePersonName } from '../ShareRow.tsx';
import { text } from './messages.ts';
import { type PersonWithAccess, peopleWithAccessOf } from './peopleWithAccess.ts';

const accessRead = { name: 'bot-access', copy: text.peopleUnread };
const nobody = { name: '', email: '', avatarSrc: null };

/** Those who have accepted an invite. */
export function PeopleWithAccess({ serverId }: { serverId: string }) {
  const say = useTranslate();
  const nameOf = usePersonName();
  const { raise } = useAlert();
  const { botAccess } = useClient();

  const remove = ({ userId }: PersonWithAccess, name: string) =>
    raise({
      kind: 'confirm',
      title: say(text.removeTitle, { name }),
      description: say(text.removeDetail),
      confirmLabel: say(text.remove),
      destructive: true,
      perform: () =>
        botAccess.removePerson(serverId, userId).then(
          () => null,
          (error: unknown) => shareFailureText(say, error),
        ),
    });

  return useKeyedStoreRead(accessRead, serverId, botAccess).row({
    loading: null,
    value(access) {
      const people = peopleWithAccessOf(access);
      if (people.length === 0) return null;
      return (
        <section>
          <ShareSectionLabel>{say(text.peopleWithAccess)}</ShareSectionLabel>
          <ul className="tamb-share-list">
            {people.map((row) => {
              const { userId, invitedAsEmail: email } = row;
              const person = row.person ?? nobody;
              const name = nameOf(person, userId === access.viewerUserId);
              const subtitle = email ? say(text.invitedAs, { email }) : person.name && person.email;
              return (
                <ShareRow key={userId} avatar={<SharePersonAvatar person={person} />} {...{ name, subtitle }}>
                  <RemoveButton name={name} onRemove={() => void remove(row, name)} />
                </ShareRow>
              );
            })}
          </ul>
        </section>
      );
    },
  });
}
