import { useState } from 'react';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Row, Rows } from '../../gallery/galleryRows.tsx';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { KitInput } from './KitInput.tsx';
import { KitSelect, KitSelectTrigger } from './KitSelect.tsx';
import { KitAnimatedText } from '../text/KitAnimatedText.tsx';
import { KitText } from '../text/KitText.tsx';
import { KitTimestamp } from '../text/KitTimestamp.tsx';
import { KitToolbar, KitToolbarButton } from '../buttons/KitToolbar.tsx';
import { KitLevelMeter } from '../level-meter/KitLevelMeter.tsx';
import { SimulatedLevels } from '../level-meter/SimulatedLevels.tsx';
import { KitCharacterCount } from './KitCharacterCount.tsx';
import { KitCodeInput } from './KitCodeInput.tsx';
import { KitField } from './KitField.tsx';
import { KitFindBar } from './KitFindBar.tsx';
import { KitSearchInput } from './KitSearchInput.tsx';
import { KitSwitch } from './KitSwitch.tsx';

const nothing = () => {};
const times = ['Ask every time', 'Always allow'].map((label) => ({ value: label, label }));

const section: GallerySection = {
  group: 'App kit',
  title: 'Fields',
  Content: () => (
    <Rows>
      <Row label="fields">
        <div style={{ width: 300, display: 'grid', gap: 16 }}>
          <KitField label="Street">
            {(control) => <KitInput {...control} defaultValue="14 Castle Lane" />}
          </KitField>
          <KitField
            label="Postcode"
            error="Needs both halves, as in SA70 7BP"
            isRequired
            requirementMarker="asterisk"
          >
            {(control) => <KitInput {...control} defaultValue="SA70" />}
          </KitField>
        </div>
        <div style={{ width: 300, display: 'grid', gap: 16 }}>
          <KitField label="Note" hint="For the driver" requirementMarker="optional">
            {(control) => <KitInput {...control} placeholder="Ring twice" />}
          </KitField>
          <KitField label="Save to my vault" layout="row">
            {({ id }) => <KitSwitch id={id} isChecked onToggle={nothing} />}
          </KitField>
          <KitInput disabled value="Disabled" readOnly aria-label="Disabled" />
          <KitCharacterCount description="A dog" maxLength={1200} isTooLong={false} />
          <KitCharacterCount description="A very long dog" maxLength={12} isTooLong />
        </div>
      </Row>
      <Row label="codes">
        <Code />
        <KitCodeInput length={6} value="12345" onChange={nothing} label="Code" isInvalid />
        <KitCodeInput length={4} value="12" onChange={nothing} label="Code" isDisabled />
      </Row>
      <Row label="selects">
        <KitSelect options={times} defaultValue="Ask every time" ariaLabel="Commands" />
        <div style={{ width: 100 }}>
          <KitSelect options={times} value="Ask every time" ariaLabel="Commands" />
        </div>
        <KitSelectTrigger>Choose people</KitSelectTrigger>
        <KitTimestamp dateTime="2026-10-03T09:14">9:14</KitTimestamp>
      </Row>
      <Row label="search">
        <Search typed="" />
        <Search typed="cottage" />
      </Row>
      <Row label="find">
        <KitFindBar
          label="Find in chat"
          query="cottage"
          matchCount={12}
          currentOrdinal={3}
          focusNonce={0}
          onQueryChange={nothing}
          onStepNext={nothing}
          onStepPrev={nothing}
          onClose={nothing}
        />
        <KitToolbar aria-label="Text">
          <KitToolbarButton icon="pencil" aria-label="Write" isSelected />
          <KitToolbarButton icon="list-bullets" aria-label="List" />
          <KitToolbarButton icon="link" aria-label="Link" />
        </KitToolbar>
        <KitToolbar aria-label="Beside a text" orientation="vertical">
          <KitToolbarButton icon="pencil" aria-label="Write" />
          <KitToolbarButton icon="link" aria-label="Link" />
        </KitToolbar>
      </Row>
      <Row label="rolling digits">
        <Counter />
      </Row>
      <Row label="level meter">
        <Meter />
      </Row>
    </Rows>
  ),
};
export default section;

function Search({ typed }: { typed: string }) {
  const [query, setQuery] = useState(typed);
  return (
    <div style={{ width: 240 }}>
      <KitSearchInput label="Search places" query={query} onQueryChange={setQuery} />
    </div>
  );
}

function Code() {
  const [code, setCode] = useState('48');
  return <KitCodeInput length={6} value={code} onChange={setCode} label="Code" />;
}

function Counter() {
  const [count, setCount] = useState(9);
  return (
    <>
      <KitText level="heading2">
        <KitAnimatedText value={count} text={count.toLocaleString('en')} />
      </KitText>
      <Button onClick={() => setCount(count - 1)}>Fewer</Button>
      <Button onClick={() => setCount(count + 1)}>More</Button>
      <Button onClick={() => setCount(count * 10)}>Many more</Button>
    </>
  );
}

function Meter() {
  const [stream, setStream] = useState<MediaStream | null>(null);
  const hum = () => {
    const context = new AudioContext();
    const target = context.createMediaStreamDestination();
    for (const frequency of [180, 520, 1400, 3100]) {
      const voice = new OscillatorNode(context, { frequency, type: 'triangle' });
      voice.connect(target);
      voice.start();
    }
    setStream(target.stream);
  };
  return (
    <>
      <div style={{ width: 200 }}>
        <KitLevelMeter
          stream={stream}
          fallback={<KitText color="tertiary">Nothing to hear</KitText>}
          fadeEdges
        />
        <KitLevelMeter stream={stream} mode="history" fallback={<SimulatedLevels count={12} height={24} />} />
      </div>
      <Button onClick={hum}>Hum</Button>
    </>
  );
}
