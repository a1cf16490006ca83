import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { createCell } from '../../foundation/resources/cell.ts';
import type { GroupParticipant } from '../platform/app-kit/avatar/participants.ts';
import { mount } from '../../foundation/page/testing/mount.ts';
import { type AvatarAgent, type AvatarAuth, type AvatarClient, AvatarClientContext } from './avatarClient.ts';
import { AgentCharacterPicker } from './CharacterPicker.tsx';
import { useGroupAvatarParticipants } from './groupParticipants.ts';
import { useAvatarImageActions } from './imageActions.ts';
import { PersonAvatar, PersonMonogramAvatar } from './PersonAvatar.tsx';

const photo = 'data:image/png;base64,AA==';
const roster: AvatarAgent[] = [
  { id: 'juniper', avatarShape: 'flower', avatarColor: 'purple', avatarDataUrl: '' },
  { id: 'marlow' },
];
const mira: AvatarAuth = {
  status: { kind: 'logged-in', authId: 'mira', displayName: 'Mira Kessler', profileReady: true },
  avatarDataUrl: null,
};
const clientOf = (auth: AvatarAuth = mira): AvatarClient => ({
  roster: { snapshots: createCell({ agentsById: new Map(roster.map((agent) => [agent.id, agent])) }) },
  auth: { snapshots: createCell(auth) },
  desktop: { pickAvatarFile: vi.fn(async () => null), generateAgentAvatarImage: vi.fn(async () => photo) },
});

const nameOf = (participant: GroupParticipant) =>
  participant.kind === 'picture'
    ? 'photo'
    : participant.kind === 'person'
      ? participant.initials
      : participant.id;

const rhys = { displayName: 'Rhys Howell', isViewer: false };
const you = { displayName: 'Mira Kessler', isViewer: true };
test.each([
  [
    'a group of your own begins with you',
    { memberIds: ['marlow', 'gone', 'juniper'] },
    ['MK', 'marlow', 'juniper'],
  ],
  ['a group whose members nobody knows', { memberIds: ['gone'] }, ['MK', 'group']],
  ['a group with a photo', { memberIds: ['marlow'], avatarDataUrl: photo }, ['MK', 'photo']],
  ['a group with a photo the host fetches', { memberIds: ['marlow'], avatarPhoto: 'key' }, ['MK', 'photo']],
  ['a room begins with the others', { people: [you, rhys], memberIds: ['marlow'] }, ['RH', 'marlow']],
  ['a room with a photo', { people: [rhys], memberIds: ['marlow'], avatarDataUrl: photo }, ['photo']],
  ['a room with nobody in it', { people: [you], memberIds: [] }, ['group']],
])('who is in the picture: %s', async (_, group, wanted) => {
  const Names = () =>
    useGroupAvatarParticipants({ id: 'group', isGroup: true, ...group })
      .map(nameOf)
      .join(' ');
  const { container } = await mount(
    <AvatarClientContext value={clientOf()}>
      <Names />
    </AvatarClientContext>,
  );
  expect(container.textContent).toBe(wanted.join(' '));
});

test.each([
  ['the Bot of this id', { id: 'juniper', personName: 'June' }, 'mascot'],
  ['the initials of a person', { id: 'rhys', personName: 'Rhys Howell' }, 'RH'],
  ['the user without being told a name', { id: 'mira' }, 'MK'],
  ['a mark for someone unknown', { id: 'nobody' }, 'mascot'],
])('a person’s avatar shows %s', async (_, person, wanted) => {
  const { container } = await mount(
    <AvatarClientContext value={clientOf()}>
      <PersonAvatar {...person} />
    </AvatarClientContext>,
  );
  expect(container.querySelector('.tamb-mascot') ? 'mascot' : container.textContent).toBe(wanted);
});

test('a photo that fails gives way to initials, and another one is tried', async () => {
  const person = (avatarDataUrl: string) => (
    <PersonMonogramAvatar person={{ name: 'Rhys Howell', avatarDataUrl }} sizePx={28} />
  );
  const { container, render } = await mount(person('broken.png'));
  await act(async () => container.querySelector('img')!.dispatchEvent(new Event('error')));
  expect(container.textContent).toBe('RH');
  await render(person('other.png'));
  expect(container.querySelector('img')?.getAttribute('src')).toBe('other.png');
});

test('a shape brings its colour along only when it has one', async () => {
  const commitCharacter = vi.fn();
  const { container } = await mount(
    <AgentCharacterPicker
      agent={roster[0]!}
      character={{ commitCharacter }}
      staged={{ avatarColor: 'red' }}
      isCharacterActive
      isSeasonal
    />,
  );
  const choose = (name: string) =>
    act(async () => container.querySelector<HTMLInputElement>(`[aria-label="${name}"]`)!.click());
  const chosen = [...container.querySelectorAll<HTMLInputElement>(':checked')].map((choice) =>
    choice.getAttribute('aria-label'),
  );
  expect(chosen).toEqual(['Flower', 'Red']);
  await choose('Star');
  await choose('Pumpkin');
  await choose('Blue');
  expect(commitCharacter.mock.calls).toEqual([
    [{ avatarShape: 'star' }],
    [{ avatarShape: 'pumpkin', avatarColor: 'orange' }],
    [{ avatarColor: 'blue' }],
  ]);
});

test('all components of a client share the same image actions', async () => {
  const seen = new Set();
  const Seer = () => void seen.add(useAvatarImageActions());
  await mount(
    <AvatarClientContext value={clientOf()}>
      <Seer />
      <Seer />
    </AvatarClientContext>,
  );
  expect(seen.size).toBe(1);
});
