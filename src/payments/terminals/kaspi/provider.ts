import { KaspiError } from '#shared/errors/application-exceptions.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { TimeLimitError, within } from '#shared/utils/within.ts';
import { unknownCertificateOf } from '#shell/http.ts';
import type { KeptByPage, PinpadDriverProvider } from '../contract.ts';
import { KeptRequests, type TextFiles } from '../kept-requests.ts';
import { pinpadDeviceTxt } from '../texts.ts';
import { CONNECT_LIMIT, KaspiClient, type KaspiEdges } from './client.ts';
import { KaspiDriver } from './driver.ts';
import { KaspiDriverMock } from './driver-mock.ts';
import { KaspiStorage } from './storage.ts';

export interface KaspiProviderEdges extends KaspiEdges {
  readonly files: TextFiles;
}

export class KaspiProvider implements PinpadDriverProvider {
  readonly filename = 'kaspi';
  readonly kaspiStorage = new KaspiStorage();
  readonly #edges: KaspiProviderEdges;
  /** One for the whole run: it remembers the payment that it was asked for. */
  readonly #mock = new KaspiDriverMock();

  constructor(edges: KaspiProviderEdges) {
    this.#edges = edges;
  }

  driver() {
    return testEnv.IS_UI_TEST ? this.#mock : this.#driverOver(this.#createClient());
  }

  /** The terminal's address and the register's name on it stand in the storage. */
  async connect() {
    const client = this.#createClient();
    const found = within(CONNECT_LIMIT, this.#introduce(client));
    const { terminalId, posNum, serialNum } = await found.catch((failure) => {
      const text = pinpadDeviceTxt('kaspi-client.connection-error-message');
      throw failure instanceof TimeLimitError ? new KaspiError(text) : failure;
    });
    return { pinpadDriver: this.#driverOver(client), pinpadDevice: { terminalId, posNum, serialNum } };
  }

  forget() {
    this.kaspiStorage.clear();
  }

  kept() {
    const { ipAddress, kassaName, certificate } = this.kaspiStorage;
    return { ipAddress, kassaName, certificate };
  }

  recall({ ipAddress, kassaName, certificate }: KeptByPage) {
    Object.assign(this.kaspiStorage, { ipAddress, kassaName, certificate });
  }

  async #introduce(client: KaspiClient) {
    await client.registration().catch(async (failure) => {
      const certificate = unknownCertificateOf(failure);
      if (!certificate) throw failure;
      // Nobody vouches for a device of the shop: the cashier does, who has just typed its address, or wants it connected anew. Later nobody can.
      this.kaspiStorage.certificate = certificate;
      await client.registration();
    });
    return client.getDeviceInfo();
  }

  readonly #createClient = () => new KaspiClient(this.kaspiStorage, this.#edges);

  readonly #driverOver = (client: KaspiClient) =>
    new KaspiDriver(client, this.kaspiStorage, new KeptRequests(this.#edges.files, 'kaspi-requests.json'));
}
