import { type AnyExtension, Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import type { ReactNode } from 'react';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { type FileIconVariant, resolveFileIcon } from '../../platform/file-icons/resolveFileIcon.ts';
import { tokenVariable } from '../../platform/theme/tokenOps.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { NodePortals } from '../nodePortals.tsx';
import { looksLikeFilePath } from './agentLink.ts';
import { type BlockRange, changedBlocks } from '../changedBlocks.ts';
import { createIconStamps } from './iconStamps.tsx';
import { linkContextMenuHandlers } from './linkMenu.ts';
import { inlineCodeLink } from './linksInCode.ts';
import { hrefOf, linkElementOf, type LinkMenuRequest, type LinkTarget, linkTargetOf } from './linkTarget.ts';
import { type RichLinkPresentationProvider, richLinkView } from './richLink.tsx';

export interface CitationLinkOptions {
  portals: NodePortals;
  /** In code, links only files and addresses with a known protocol. */
  detectFilePaths?: boolean;
  detectLinksInCode?: boolean;
  isCitation?: (href: string, text: string) => boolean;
  onCitationClick?: (target: LinkTarget) => void;
  /** Called for every link. With it, citations have no click of their own. */
  onLinkClick?: (target: LinkTarget) => void;
  onLinkContextMenu?: (request: LinkMenuRequest) => void;
  richLinkPresentationProvider: RichLinkPresentationProvider;
  renderRichLinkIcon?: (target: LinkTarget) => ReactNode | undefined;
  protocols?: readonly string[];
  /** How the files of citations are drawn. `seti` leaves them to the icon theme. */
  fileIconVariant?: FileIconVariant;
  /** The icon theme's classes for what a link leads to. */
  iconProvider?: (href: string) => readonly string[];
}

const PROTOCOLS = ['http', 'https', 'mailto', 'file'];
/** After these a long path may go on in the next line. */
const BREAK_AFTER = /[/\\_.-]/g;

/** The bundle of all that makes a document's links: their look, their clicks, and their menu. */
export function citationLink(options: CitationLinkOptions): { name: string; extensions: AnyExtension[] } {
  const { detectFilePaths = true, detectLinksInCode = true, protocols = PROTOCOLS, onLinkClick } = options;
  const isCitation = options.isCitation ?? looksLikeFilePath;
  const hasProtocol = (href: string) => protocols.some((protocol) => href.startsWith(`${protocol}:`));
  const shouldLinkify =
    options.isCitation ??
    ((href: string) => !detectFilePaths || looksLikeFilePath(href) || hasProtocol(href));
  const follow = (target: LinkTarget | null, isCited: boolean): void => {
    if (!target) return;
    if (onLinkClick) onLinkClick(target);
    else if (isCited) options.onCitationClick?.(target);
  };
  const richLink = richLinkView({
    portals: options.portals,
    provider: options.richLinkPresentationProvider,
    renderIcon: options.renderRichLinkIcon,
    isCitation,
    onFollow: follow,
  });

  return {
    name: 'citationLink',
    extensions: [
      Extension.create({
        name: 'richLink',
        addProseMirrorPlugins: () => [new Plugin({ props: { markViews: { link: richLink } } })],
      }),
      ...(detectLinksInCode
        ? [inlineCodeLink({ shouldLinkify, onLinkClick: (href) => follow(linkTargetOf(href), true) })]
        : []),
      Extension.create({
        name: 'citationLinkDecorations',
        addProseMirrorPlugins: () => [citationPlugin(options, isCitation, follow)],
      }),
    ],
  };
}

function citationPlugin(
  options: CitationLinkOptions,
  isCitation: (href: string, text: string) => boolean,
  follow: (target: LinkTarget | null, isCited: boolean) => void,
) {
  const { portals, richLinkPresentationProvider: provider, onLinkContextMenu } = options;
  const stampIcon = createIconStamps(portals);
  const decorationsIn = (doc: Node, { from, to }: BlockRange) => {
    const found: Decoration[] = [];
    doc.nodesBetween(from, to, (node, position) => {
      const href: unknown = node.marks.find(({ type }) => type.name === 'link')?.attrs.href;
      if (!node.text || typeof href !== 'string' || href === '') return;
      const target = linkTargetOf(href);
      if ((target && provider.resolve(target)) || !isCitation(href, node.text)) return;
      const icon = citationIcon(href, options);
      if (icon) found.push(iconWidget(position, { href, icon }, node, stampIcon));
      found.push(...breakWidgets(position, node.text));
    });
    return found;
  };
  const click = (event: MouseEvent) => {
    const link = linkElementOf(event.target);
    if (!link || event.button > 1) return false;
    follow(linkTargetOf(hrefOf(link) ?? ''), link.classList.contains('ui-citation-link'));
    event.preventDefault();
    event.stopPropagation();
    return true;
  };
  return new Plugin<DecorationSet>({
    key: new PluginKey('citationLinkDecorations'),
    state: {
      init: (_, { doc }) => DecorationSet.create(doc, decorationsIn(doc, { from: 0, to: doc.content.size })),
      apply({ docChanged, before, doc, mapping }, known) {
        const changed = docChanged && changedBlocks(before, doc);
        if (!changed) return known;
        const moved = known.map(mapping, doc);
        return moved.remove(moved.find(changed.from, changed.to)).add(doc, decorationsIn(doc, changed));
      },
    },
    props: {
      decorations(state) {
        return this.getState(state);
      },
      handleDOMEvents: {
        click: (_, event) => click(event),
        // The middle button would open the address itself.
        auxclick: (_, event) => event.button === 1 && click(event),
        ...linkContextMenuHandlers(onLinkContextMenu),
      },
    },
  });
}

const iconWidget = (
  position: number,
  { href, icon: { look, icon } }: { href: string; icon: CitationIcon },
  { marks }: Node,
  stampIcon: ReturnType<typeof createIconStamps>,
) =>
  Decoration.widget(
    position,
    () => {
      const place = document.createElement('span');
      place.className = 'tamb-citation-icon';
      place.ariaHidden = 'true';
      stampIcon(place, look, icon);
      return place;
    },
    {
      key: `citation-icon-${href}`,
      marks,
      side: -1,
    },
  );

function breakWidgets(position: number, text: string): Decoration[] {
  return Array.from(text.slice(0, -1).matchAll(BREAK_AFTER), ({ index }) =>
    Decoration.widget(position + index + 1, () => document.createElement('wbr'), { key: 'citation-break' }),
  );
}

interface CitationIcon {
  /** The same for all icons that look alike. */
  look: string;
  icon: ReactNode;
}

function citationIcon(
  href: string,
  { fileIconVariant = 'mivren', iconProvider }: CitationLinkOptions,
): CitationIcon | null {
  if (fileIconVariant !== 'seti') return fileIcon(href.replace(/^file:\/\//, ''), fileIconVariant);
  const classes = iconProvider?.(href) ?? [];
  return classes.length === 0 ? null : themeIcon(classes);
}

const themeIcon = (classes: readonly string[]): CitationIcon => ({
  look: `theme ${classes.join(' ')}`,
  icon: classes.includes('folder-icon') ? (
    <Icon name="folder" size="sm" />
  ) : (
    <span className="show-file-icons">
      <span className={['tamb-theme-icon', ...classes].join(' ')} />
    </span>
  ),
});

/** A document shows as what it is, a source file by its language. */
function fileIcon(path: string, variant: FileIconVariant): CitationIcon {
  if (/[/\\]$/.test(path))
    return { look: 'folder', icon: <Icon name="folder" size="sm" data-icon-name="folder" /> };
  const kind = fileKindOf(path);
  const icon = resolveFileIcon(path, variant);
  if (icon.variant === 'seti' || !['text', 'json', 'unknown'].includes(kind)) {
    const shown = kind === 'unknown' ? 'generic' : kind;
    return { look: `kind ${shown}`, icon: <FileKindIcon kind={shown} size={16} /> };
  }
  const { iconName, style, color } = icon;
  return {
    look: [iconName, style, color].join(' '),
    icon: (
      <Icon
        name={iconName}
        variant={style}
        size="sm"
        style={{ color: tokenVariable(color) }}
        data-icon-name={iconName}
      />
    ),
  };
}
