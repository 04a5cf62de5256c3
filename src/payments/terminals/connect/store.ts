import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { BankKey } from '../banks.ts';
import type { PinpadConnection, PinpadDevice } from '../contract.ts';
import { KaspiStorage } from '../kaspi/storage.ts';
import { usualAddressOf } from '../page/vendors.ts';
import { pinpadTxt } from './texts.ts';

/** `IP_ADDRESS` asks also for a name, `CONNECT_UNITODI` for an address and a port. */
export type PinpadStep =
  'START' | 'SELECT_VENDOR' | 'SELECT_BANK' | 'IP_ADDRESS' | 'SEARCHING' | 'CONNECT_UNITODI' | 'CONNECTED';

/** What came of the last search. */
export interface PinpadStatus {
  readonly type: 'Error' | 'NotFound';
  readonly message: string;
}

export type Bank = BankKey | 'another';

export interface PinpadState {
  readonly step: PinpadStep;
  readonly isOpenModal: boolean;
  readonly pinpadDevice?: PinpadDevice;
  readonly vendor?: string;
  readonly bank: Bank;
  readonly status?: PinpadStatus;
  /** Of the Kaspi terminal, as the cashier typed them. */
  readonly ipAddress?: string;
  readonly kassaName?: string;
}

/** Connects the terminal; answers nothing when there is none. */
export type RunSearch = (
  vendor: string | undefined,
  bank: Bank,
  connection?: PinpadConnection,
) => Promise<PinpadDevice | undefined>;

const INITIAL: PinpadState = { step: 'START', isOpenModal: false, bank: 'another' };

/** The way from "whose terminal is it?" to a connected one. */
export class PinpadStore extends DialogStore<PinpadState> {
  private readonly kaspiStorage = new KaspiStorage();

  constructor() {
    super(INITIAL);
  }

  setStep(step: PinpadStep) {
    this.change({ step });
  }
  openModal() {
    this.change({ isOpenModal: true });
  }
  closeModal() {
    this.change({ isOpenModal: false, bank: 'another', vendor: undefined, status: undefined });
  }
  setStatus(status: PinpadStatus) {
    this.change({ status });
  }
  setPinpad(pinpadDevice: PinpadDevice | undefined) {
    this.change({ pinpadDevice });
  }
  setBank(bank: Bank) {
    this.change({ bank });
  }
  setVendor(vendor: string | undefined) {
    this.change({ vendor });
  }
  setIpAddress(ipAddress: string) {
    this.change({ ipAddress });
    this.kaspiStorage.ipAddress = ipAddress;
  }
  setKassaName(kassaName: string) {
    this.change({ kassaName });
    this.kaspiStorage.kassaName = kassaName;
  }

  /** Returns at once; the steps tell what comes of the search. */
  connectPinpad(runSearch: RunSearch, connection?: PinpadConnection) {
    const { vendor, bank } = this.state;
    this.setStep('SEARCHING');
    runSearch(vendor, bank, connection).then(
      (device) => this.finish(device),
      (reason) => this.fail(reason),
    );
  }

  private finish(device: PinpadDevice | undefined) {
    if (device) {
      this.setStep('CONNECTED');
      this.closeModal();
      this.setPinpad(device);
      return;
    }
    const hasAddress = usualAddressOf(this.state.vendor) !== undefined;
    const message = pinpadTxt(hasAddress ? 'pinpad.connection-error-message' : 'pinpad.not-found-message');
    this.change({ step: 'SELECT_VENDOR', status: { type: 'NotFound', message } });
  }

  private fail(reason: unknown) {
    const { vendor } = this.state;
    const message = usualAddressOf(vendor)
      ? pinpadTxt('pinpad.connection-error-message')
      : pinpadTxt('pinpad.connection-error', { msg: wordsForCashier(reason) });
    this.change({ step: 'SELECT_VENDOR', bank: 'another', vendor: undefined, status: { type: 'Error', message } });
    // A terminal of this maker was sought there in vain; another maker's search says nothing of it.
    if (vendor === 'kaspi') this.kaspiStorage.setKaspiStoreParams();
  }

  private change(fields: Partial<PinpadState>) {
    this.setState((state) => ({ ...state, ...fields }));
  }
}

export const pinpadStore = new PinpadStore();
