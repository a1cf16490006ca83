import type { ReactNode } from 'react';
import { tabListKeyHandler } from '../../input/tabListKeys.ts';
import { KitText } from '../text/KitText.tsx';
import './infoPane.css';

export interface InfoPaneTabsProps<Value extends string> {
  label: string;
  tabs: readonly { value: Value; label: ReactNode; tabId: string; panelId: string }[];
  value: Value;
  size?: 'sm' | 'md';
  activeFill?: 'secondary' | 'hover';
  className?: string;
  onSelect(value: Value): void;
}

export function InfoPaneTabs<Value extends string>(props: InfoPaneTabsProps<Value>) {
  const { label, tabs, value, size = 'sm', activeFill = 'secondary', className = '', onSelect } = props;
  return (
    <div
      role="tablist"
      aria-label={label}
      className={`tamb-info-tabs ${className}`}
      data-active-fill={activeFill}
      onKeyDown={tabListKeyHandler}
    >
      {tabs.map((tab) => (
        <KitText
          as="button"
          key={tab.value}
          type="button"
          role="tab"
          id={tab.tabId}
          level={size === 'sm' ? 'label' : 'body2'}
          weight="medium"
          aria-controls={tab.panelId}
          aria-selected={tab.value === value}
          tabIndex={tab.value === value ? 0 : -1}
          onClick={() => tab.value !== value && onSelect(tab.value)}
        >
          {tab.label}
        </KitText>
      ))}
    </div>
  );
}
