import { useState } from 'react';
import { isAlone, Spot, Stage } from '../floating/galleryStage.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Button } from '../buttons/Button.tsx';
import { Icon } from '../icon/Icon.tsx';
import { Menu } from '../menu/Menu.tsx';
import { SearchMenu } from './SearchMenu.tsx';

const section: GallerySection = {
  group: 'Floating',
  title: 'Search menus',
  Content: () => (
    <Stage height={520}>
      <Spot x={0} y={0}>
        <AddMember />
      </Spot>
      <Spot x={300} y={0}>
        <ThousandTowns />
        <Settings />
        <ModelMenu />
      </Spot>
    </Stage>
  ),
};
export default section;

interface Person {
  name: string;
  about?: string;
  isBusy?: boolean;
}

const bots = {
  id: 'bots',
  title: 'Bots',
  items: [
    { name: 'Juniper', about: 'Plans days out' },
    { name: 'Marlow', about: 'Books cabins and trains' },
    { name: 'Otis', isBusy: true },
  ] as Person[],
};
const people = { id: 'people', title: 'People', items: [{ name: 'Mira' }, { name: 'Rhys' }] as Person[] };
const others = { id: 'others', items: [{ name: 'Invite by e-mail' }] as Person[] };
const everyone = { type: 'grouped' as const, groups: [bots, people, others] };

function AddMember() {
  const [added, setAdded] = useState<string[]>([]);
  const drawPerson = (person: Person) => (
    <SearchMenu.Item
      key={person.name}
      value={person}
      leading={<Icon name={person.about ? 'agent' : 'person'} />}
      description={person.about}
      disabled={person.isBusy}
      onSelect={() => setAdded([...added, person.name])}
      trailing={
        <SearchMenu.ItemAction aria-label={`About ${person.name}`}>
          <Icon name="info" />
        </SearchMenu.ItemAction>
      }
    >
      {person.name}
    </SearchMenu.Item>
  );
  return (
    <SearchMenu.Root catalog={everyone} getLabel={({ name }) => name} defaultOpen={isAlone}>
      <SearchMenu.Trigger>
        <Button leadingIcon="plus">Add member {added.join(' ')}</Button>
      </SearchMenu.Trigger>
      <SearchMenu.Content aria-label="Add member" minWidth={260}>
        <SearchMenu.Input placeholder="Search Bots and people" />
        <SearchMenu.List footer={<SearchMenu.Footer group={others}>{drawPerson}</SearchMenu.Footer>}>
          <SearchMenu.Section group={bots}>{drawPerson}</SearchMenu.Section>
          <SearchMenu.Section group={people}>{drawPerson}</SearchMenu.Section>
        </SearchMenu.List>
        <SearchMenu.EmptyState>Nobody by that name</SearchMenu.EmptyState>
      </SearchMenu.Content>
    </SearchMenu.Root>
  );
}

const towns = Array.from({ length: 1000 }, (_, index) => `Town ${index + 1}`);
const halves = [
  { id: 'north', title: 'North', items: towns.slice(0, 500) },
  { id: 'south', title: 'South', items: towns.slice(500) },
];
const townRows = { getItemKey: (town: string) => town, estimateSize: () => 32 };

const ThousandTowns = () => (
  <SearchMenu.Root
    catalog={{ type: 'grouped', groups: halves }}
    virtualization={townRows}
    defaultValue="Town 700"
  >
    <SearchMenu.Trigger>
      <Button>A thousand towns</Button>
    </SearchMenu.Trigger>
    <SearchMenu.Content aria-label="Towns">
      <SearchMenu.Input />
      <SearchMenu.List>
        {(town: string) => (
          <SearchMenu.Item value={town} disabled={town.endsWith('3')} trailing={<SearchMenu.ItemIndicator />}>
            {town}
          </SearchMenu.Item>
        )}
      </SearchMenu.List>
    </SearchMenu.Content>
  </SearchMenu.Root>
);

const settings = ['Notifications', 'Sounds', 'Badges'];

function Settings() {
  const [on, setOn] = useState(new Set(['Sounds']));
  const toggle = (name: string) => setOn((before) => before.symmetricDifference(new Set([name])));
  return (
    <SearchMenu.Root catalog={{ type: 'flat', items: settings }} busy>
      <SearchMenu.Trigger>
        <Button>Settings</Button>
      </SearchMenu.Trigger>
      <SearchMenu.Content aria-label="Settings">
        <SearchMenu.Input />
        <SearchMenu.List>
          {settings.map((name) => (
            <SearchMenu.ToggleItem
              key={name}
              value={name}
              checked={on.has(name)}
              onCheckedChange={() => toggle(name)}
            >
              {name}
            </SearchMenu.ToggleItem>
          ))}
        </SearchMenu.List>
        <SearchMenu.Status busy action={<Button size="xs">Stop</Button>}>
          Fetching more
        </SearchMenu.Status>
      </SearchMenu.Content>
    </SearchMenu.Root>
  );
}

const models = ['Quick', 'Careful', 'Own'];
const modelNames = Array.from({ length: 12 }, (_, index) => `Model ${index + 1}`);

function ModelMenu() {
  const [chosen, setChosen] = useState('Quick');
  return (
    <SearchMenu.Root catalog={{ type: 'flat', items: models }}>
      <SearchMenu.Trigger>
        <Button>{chosen}</Button>
      </SearchMenu.Trigger>
      <SearchMenu.Content aria-label="Model">
        <SearchMenu.Input />
        <SearchMenu.List>
          <SearchMenu.SubMenu>
            <SearchMenu.SubMenuTrigger value="Quick" trailing="Short answers">
              Quick
            </SearchMenu.SubMenuTrigger>
            <SearchMenu.SubMenuContent aria-label="Quick">
              <Menu.Item onSelect={() => setChosen('Quick, short')}>Short answers</Menu.Item>
              <Menu.Item onSelect={() => setChosen('Quick, long')}>Long answers</Menu.Item>
            </SearchMenu.SubMenuContent>
          </SearchMenu.SubMenu>
          <SearchMenu.SubMenu>
            <SearchMenu.SubMenuSplitTrigger
              value="Careful"
              buttonLabel="Edit"
              onSelect={() => setChosen('Careful')}
            >
              Careful
            </SearchMenu.SubMenuSplitTrigger>
            <SearchMenu.SubMenuContent aria-label="Careful">
              <Menu.CheckboxItem indicator="switch">Search the web</Menu.CheckboxItem>
            </SearchMenu.SubMenuContent>
          </SearchMenu.SubMenu>
          <SearchMenu.SubMenu contentType="search">
            <SearchMenu.SubMenuTrigger value="Own">Own</SearchMenu.SubMenuTrigger>
            <SearchMenu.SubMenuSearchContent aria-label="Own">
              <SearchMenu.Root catalog={{ type: 'flat', items: modelNames }}>
                <SearchMenu.Input />
                <SearchMenu.List aria-label="Own">
                  {(name: string) => (
                    <SearchMenu.Item key={name} value={name} onSelect={() => setChosen(name)}>
                      {name}
                    </SearchMenu.Item>
                  )}
                </SearchMenu.List>
              </SearchMenu.Root>
            </SearchMenu.SubMenuSearchContent>
          </SearchMenu.SubMenu>
        </SearchMenu.List>
      </SearchMenu.Content>
    </SearchMenu.Root>
  );
}
