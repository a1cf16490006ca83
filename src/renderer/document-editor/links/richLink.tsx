import type { Mark } from '@tiptap/pm/model';
import type { MarkView, MarkViewConstructor } from '@tiptap/pm/view';
import type { ReactNode } from 'react';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import type { KitColor } from '../../platform/ui-kit/styling/kitColor.ts';
import type { NodePortal, NodePortals } from '../nodePortals.tsx';
import { hrefOf, type LinkTarget, linkTargetOf } from './linkTarget.ts';

export interface RichLinkPresentation {
  icon: { name: IconName; color: KitColor };
  /** The status of what the link leads to. */
  statusLabel?: string | undefined;
}

export interface RichLinkPresentationProvider {
  resolve(target: LinkTarget): RichLinkPresentation | undefined;
  subscribe?(target: LinkTarget, fn: () => void): () => void;
}

export interface RichLinkOptions {
  portals: NodePortals;
  provider: RichLinkPresentationProvider;
  /** Drawn in place of the named icon. */
  renderIcon?: ((target: LinkTarget) => ReactNode | undefined) | undefined;
  isCitation(href: string, text: string): boolean;
  onFollow: ((target: LinkTarget, isCitation: boolean) => void) | undefined;
}

const CITATION = 'ui-citation-link';
const span = (attributes: Record<string, string>) => {
  const element = document.createElement('span');
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  return element;
};

/** A link with an icon and its target's status in a word, both kept up to date. */
export const richLinkView =
  (options: RichLinkOptions): MarkViewConstructor =>
  (mark) =>
    createView(mark, options);

function createView(mark: Mark, { portals, provider, ...options }: RichLinkOptions): MarkView {
  const anchor = document.createElement('a');
  const { href, title } = mark.attrs as { href?: unknown; title?: unknown };
  if (typeof title === 'string') anchor.title = title;
  const target = typeof href === 'string' ? linkTargetOf(href) : null;
  // An address that isn't followed doesn't even reach the element.
  if (typeof href === 'string' && (target || href.startsWith('#'))) anchor.setAttribute('href', href);
  if (!target) return { dom: anchor, contentDOM: anchor };

  const label = span({});
  anchor.append(label);
  let icon: { place: HTMLElement; portal: NodePortal } | null = null;
  let status: HTMLElement | null = null;
  anchor.classList.toggle(CITATION, options.isCitation(String(href), ''));

  const dropIcon = () => {
    icon?.portal.remove();
    icon?.place.remove();
    icon = null;
  };
  const present = () => {
    const presentation = provider.resolve(target);
    anchor.toggleAttribute('data-rich-link-anchor', presentation !== undefined);
    anchor.toggleAttribute('data-ui-focus-ring', presentation !== undefined);
    label.toggleAttribute('data-rich-link-label', presentation !== undefined);
    if (!presentation) {
      anchor.removeAttribute('tabindex');
      dropIcon();
      status?.remove();
      status = null;
      return;
    }
    anchor.tabIndex = 0;
    const { name, color } = presentation.icon;
    const own = options.renderIcon?.(target);
    const drawn = own ?? <Icon name={name} color={color} size="sm" data-icon-name={name} />;
    const iconName = own ? '' : name;
    if (icon) icon.portal.draw(drawn);
    else {
      const place = span({ contenteditable: 'false', 'aria-hidden': 'true' });
      anchor.prepend(place);
      icon = { place, portal: portals.open(place, drawn) };
    }
    icon.place.dataset.richLinkIcon = iconName;
    if (presentation.statusLabel === undefined) {
      status?.remove();
      status = null;
      return;
    }
    status ??= span({ contenteditable: 'false', 'data-rich-link-status': '', 'aria-live': 'polite' });
    // The comma is for those who hear the line.
    status.textContent = `, ${presentation.statusLabel}`;
    anchor.append(status);
  };
  present();
  const unsubscribe = provider.subscribe?.(target, present);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.repeat) return;
    event.preventDefault();
    event.stopPropagation();
    const current = linkTargetOf(hrefOf(anchor) ?? '');
    if (current) options.onFollow?.(current, anchor.classList.contains(CITATION));
  };
  anchor.addEventListener('keydown', onKeyDown);
  return {
    dom: anchor,
    contentDOM: label,
    ignoreMutation: (mutation) =>
      mutation.type === 'attributes'
        ? mutation.target === anchor || mutation.target === label
        : mutation.type !== 'selection' && !label.contains(mutation.target),
    destroy() {
      unsubscribe?.();
      dropIcon();
      anchor.removeEventListener('keydown', onKeyDown);
    },
  };
}
