/*
 * Draws one maker as a labelled tile with an optional link to instructions and a note. The
 * picture's name selects both the icon and the colour behind it; without a picture the label fills
 * the tile.
 */
import { openExternalUrl } from '#shared/run/registry.ts';
import { Link } from '#ui-kit/index.ts';
import { Flex, Icon, type LegacyIconName, Text } from '#ui-kit/legacy/primitives/index.ts';
import { styled, tokens } from '#ui-kit/legacy/styles/index.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';

const { vendor } = tokens;
/**
 * The keys make up VendorPicture, so a new picture is added here. The satisfies check rejects keys
 * that aren't icon names, yet keeps the exact set of keys; testpinpad has an icon but no colour.
 */
const BACKGROUNDS = {
  sberbank: vendor.backgroundSber,
  inpas: vendor.backgroundInpas,
  ingenico: vendor.backgroundIngenico,
  kaspi: vendor.backgroundKaspi,
  unitodi: vendor.backgroundUnitodi,
  testpinpad: undefined,
} satisfies Partial<Record<LegacyIconName, string | undefined>>;

/** A maker's picture, which has a colour behind it. */
export type VendorPicture = keyof typeof BACKGROUNDS;

/**
 * A real button, so Enter and Space work without further code; padding and border are zeroed to
 * drop the browser's own look.
 */
const Tile = styled('button', {
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  w: 140,
  h: 80,
  mb: 12,
  p: 0,
  border: 0,
  borderRadius: tokens.borderRadius.vendor,
  color: tokens.color.textPrimary,
  cursor: tokens.cursor.select,
});

type Props = {
  label: string;
  /** Without a picture the tile shows the label itself. */
  name?: VendorPicture;
  /**
   * Ends up in data-test, by which PinpadSettings finds the tile again to focus it:
   * "vendor-unitodi", for example.
   */
  testId?: string;
  handleClick: () => void;
  note?: string;
  /**
   * Opened through openExternalUrl rather than by navigating the page.
   */
  instructionLink?: string;
  /**
   * Applies to the tile; the instruction link keeps 0 of its own.
   */
  tabIndex?: number;
};

/** One maker of terminals, to be chosen. */
export function Vendor({ label, name, testId, handleClick, note, instructionLink, tabIndex = 0 }: Props) {
  // The aria-label names the button even when it holds just a picture, and type="button" keeps a
  // click from submitting a surrounding form.
  return (
    <Flex direction="column" align="center" backgroundColor="transparent" css={{ w: 140 }}>
      <Text variant="inputInfo" css={{ mb: 4, color: vendor.colorGrey, textTransform: 'uppercase' }}>
        {label}
      </Text>
      <Tile
        type="button"
        aria-label={label}
        data-test={testId}
        tabIndex={tabIndex}
        css={{ background: name && BACKGROUNDS[name] }}
        onClick={handleClick}
      >
        {name ? <Icon name={name} /> : <Text variant="settingsSubTitle">{label}</Text>}
      </Tile>
      {instructionLink && (
        <Link tabIndex={0} onClick={() => openExternalUrl(instructionLink)}>
          <Text variant="settingsDescription">{uikitTxt('vendor.instruction')}</Text>
        </Link>
      )}
      {note && (
        <Text variant="inputInfo" css={{ color: vendor.colorGrey }}>
          {note}
        </Text>
      )}
    </Flex>
  );
}
