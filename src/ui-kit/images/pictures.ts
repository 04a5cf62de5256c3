/*
 * Maps image file names to the addresses that the bundler gives for the imported files. Each
 * picture takes two steps, an import and an entry, and the static imports are what lets the
 * bundler find the files. The keys repeat the file names with their case and ending, as in
 * `Empty_Big.svg`, while the import names are free: `check-icon_a.svg` comes in as
 * `checkIconActive`. Since the keys contain dots and dashes, they are read with brackets, as
 * `Alert` does.
 */
import printer57plus from './57+.png';
import printer57f from './57f.png';
import printer80plus from './80+.png';
import arrowLeftActive from './arrow-left-active.svg';
import arrowLeftInactive from './arrow-left-inactive.svg';
import arrowRightActive from './arrow-right-active.svg';
import arrowRightInactive from './arrow-right-inactive.svg';
import bonusBlack from './bonus-black.svg';
import bonusBright from './bonus-bright.svg';
import checkIcon from './check-icon.svg';
import checkIconActive from './check-icon_a.svg';
import cloudOutline from './cloud-outline.svg';
import cross from './cross.svg';
import emptyBig from './Empty_Big.svg';
import headerMenu from './header-menu.svg';
import kktPlaceholder from './kkt_placeholder.png';
import massaK from './massa-k.svg';
import ovalActive from './oval-active.svg';
import ovalInactive from './oval-inactive.svg';
import paperSizeSettings from './paper-size-settings.svg';
import paymentCashier from './payment-cashier.svg';
import paymentCashierActive from './payment-cashier_a.svg';
import paymentModalAlertError from './payment-modal-alert-error.svg';
import paymentModalAlertSuccess from './payment-modal-alert-success.svg';
import paymentModalBack from './payment-modal-back.svg';
import plusIcon from './plus-icon.svg';
import printerSettings from './printer-settings.svg';
import productGridDescription from './product-grid-description.svg';
import productGridDescriptionActive from './product-grid-description_a.svg';
import productGridRemove from './product-grid-remove.svg';
import productGridStock from './product-grid-stock.svg';
import reload from './reload.svg';
import returned from './returned.svg';
import usbIcon from './usb-icon.svg';

/** The addresses of the pictures by their file names; a missing file fails the build. */
export const pictures = {
  '57+.png': printer57plus,
  '57f.png': printer57f,
  '80+.png': printer80plus,
  'Empty_Big.svg': emptyBig,
  'arrow-left-active.svg': arrowLeftActive,
  'arrow-left-inactive.svg': arrowLeftInactive,
  'arrow-right-active.svg': arrowRightActive,
  'arrow-right-inactive.svg': arrowRightInactive,
  'bonus-black.svg': bonusBlack,
  'bonus-bright.svg': bonusBright,
  'check-icon.svg': checkIcon,
  'check-icon_a.svg': checkIconActive,
  'cloud-outline.svg': cloudOutline,
  'cross.svg': cross,
  'header-menu.svg': headerMenu,
  'kkt_placeholder.png': kktPlaceholder,
  'massa-k.svg': massaK,
  'oval-active.svg': ovalActive,
  'oval-inactive.svg': ovalInactive,
  'paper-size-settings.svg': paperSizeSettings,
  'payment-cashier.svg': paymentCashier,
  'payment-cashier_a.svg': paymentCashierActive,
  'payment-modal-alert-error.svg': paymentModalAlertError,
  'payment-modal-alert-success.svg': paymentModalAlertSuccess,
  'payment-modal-back.svg': paymentModalBack,
  'plus-icon.svg': plusIcon,
  'printer-settings.svg': printerSettings,
  'product-grid-description.svg': productGridDescription,
  'product-grid-description_a.svg': productGridDescriptionActive,
  'product-grid-remove.svg': productGridRemove,
  'product-grid-stock.svg': productGridStock,
  'reload.svg': reload,
  'returned.svg': returned,
  'usb-icon.svg': usbIcon,
} as const;

/**
 * Derived from the object, so a new entry widens the type by itself, and removing or renaming one
 * makes the places that still use the old name fail to compile. `cross.svg` fits, but `cross` does
 * not, and a plain string has to be narrowed before it can serve as a key.
 */
export type PictureName = keyof typeof pictures;
