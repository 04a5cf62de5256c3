const kaspiIpAddress = 'kaspiIpAddress';
const kaspiKassaName = 'kaspiKassaName';
const kaspiRefreshToken = 'kaspiRefreshToken';
const kaspiCertificate = 'kaspiCertificate';

/** Only a page has it. */
const page = globalThis as unknown as {
  localStorage: {
    getItem(key: string): string | null;
    setItem(key: string, value: string): void;
    removeItem(key: string): void;
  };
};

const read = (key: string) => page.localStorage.getItem(key) ?? undefined;
const write = (key: string, value: string | undefined) =>
  value === undefined ? page.localStorage.removeItem(key) : page.localStorage.setItem(key, value);

/** What a register keeps of its Kaspi terminal. Every read goes to the page's storage: several of these agree. */
export class KaspiStorage {
  get ipAddress() {
    return read(kaspiIpAddress);
  }
  set ipAddress(value: string | undefined) {
    write(kaspiIpAddress, value);
  }

  /** The name under which this register has registered on the terminal. */
  get kassaName() {
    return read(kaspiKassaName);
  }
  set kassaName(value: string | undefined) {
    write(kaspiKassaName, value);
  }

  /** As the main process has protected it. */
  get refreshToken() {
    return read(kaspiRefreshToken);
  }
  set refreshToken(value: string | undefined) {
    write(kaspiRefreshToken, value);
  }

  /** The fingerprint of the certificate by which the terminal at this address is known again. */
  get certificate() {
    return read(kaspiCertificate);
  }
  set certificate(value: string | undefined) {
    write(kaspiCertificate, value);
  }

  setKaspiStoreParams(ipAddress?: string, kassaName?: string) {
    this.ipAddress = ipAddress;
    this.kassaName = kassaName;
    this.certificate = undefined;
  }

  clear() {
    this.setKaspiStoreParams();
    this.refreshToken = undefined;
  }
}
