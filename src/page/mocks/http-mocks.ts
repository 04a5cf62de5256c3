import { Settings } from '#shared/page/settings/settings.ts';
import { corsEnvData } from '#shared/run/build.ts';
import { errors, linkTo } from './base.ts';
import { MockDebtRequest } from './debts.ts';
import { MockKaspiRequests, MockUnitodiRequests, MockUzPOSRequests } from './devices.ts';
import { type RequestLayer, ServiceWorkerMocks } from './layer.ts';
import { MockChZRequests, MockPiotRequest } from './marking.ts';
import { RecordingMocks } from './recording.ts';
import {
  MockCloudRequests,
  MockConfigurationRequest,
  MockCounterpartyRequests,
  MockGiftcardRequests,
} from './service.ts';

const KKT_TOKEN = '7e0a4e3c-6d0e-4f7b-9d0f-2f6c1b1f5a10';

/** What an outside driver says of this page's requests: who answers them, and what. */
export class HttpMocks {
  api = {} as RequestLayer;
  readonly workerMocks: ServiceWorkerMocks;
  readonly recorder: RecordingMocks;
  readonly chzMocks = new MockChZRequests();
  readonly cloudMocks = new MockCloudRequests();
  readonly configurationMocks = new MockConfigurationRequest();
  readonly counterpartyMocks = new MockCounterpartyRequests();
  readonly giftcardMocks = new MockGiftcardRequests();
  readonly kaspiMocks = new MockKaspiRequests();
  readonly unitodiMocks = new MockUnitodiRequests();
  readonly uzPOSMocks = new MockUzPOSRequests();
  readonly debtMoks = new MockDebtRequest();
  readonly piotMocks = new MockPiotRequest();

  constructor(root: string) {
    this.workerMocks = new ServiceWorkerMocks(root);
    this.recorder = new RecordingMocks(root);
  }

  setApi(api: RequestLayer) {
    this.api = api;
    const { chzMocks, cloudMocks, configurationMocks, counterpartyMocks, giftcardMocks } = this;
    const { kaspiMocks, unitodiMocks, uzPOSMocks, debtMoks, piotMocks } = this;
    const service = [cloudMocks, configurationMocks, counterpartyMocks, giftcardMocks, debtMoks];
    for (const group of [...service, chzMocks, piotMocks, kaspiMocks, unitodiMocks, uzPOSMocks]) group.setApi(api);
  }

  /** Starts once; `testId` names the recording that is made or played back. */
  async init(testId: string, recordMock: boolean, useMock: boolean) {
    if (corsEnvData.corsProxyPrefix) {
      this.setApi(this.workerMocks);
      await this.workerMocks.init();
    } else {
      this.setApi(this.recorder);
      await this.recorder.init(testId, recordMock, useMock);
    }
    this.uzPOSMocks.mockUzposApi();
    if (Settings.get.rules.hasFiscalModule) this.uzPOSMocks.mockUzpos();
    this.configurationMocks.rewriteRetailStoreSettings({ markingEnabled: true, kktToken: KKT_TOKEN });
    this.chzMocks.mockCDNRequest();
    this.piotMocks.init();
  }

  async stop() {
    void this.workerMocks.stop();
    await this.recorder.stop();
  }

  /** The next request that sends something is refused, whatever it is. */
  setResponseAuthError() {
    const code = 12017;
    const entry = { code, error: this.cloudMocks.errorTitle, moreInfo: linkTo(code) };
    this.api.beforeResponse(
      'post',
      `${this.api.root}/*path`,
      (_, response) => void Object.assign(response, { status: 401, body: errors(entry) }),
      true,
    );
  }
}
