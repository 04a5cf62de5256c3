import { mapValues } from '#shared/utils/objects.ts';

// An installation names the service's own hosts in the settings file of the application folder.
const NOTIFICATION_CONFIG_HOSTNAME = 'config.retail.example';

/** Every number setting: what it is by default, and the least and the most that it may be. */
export const NUMBER_SETTINGS = {
  /** Seconds, like all times here that don't say otherwise. */
  httpTimeout: { normal: 300, least: 1, most: 3600 },
  onlineSearchTimeout: { normal: 2, least: 0.1, most: 60 },
  cloudPingTimeoutInSec: { normal: 1, least: 0.1, most: 60 },
  cloudPingTimeoutMaxInSec: { normal: 5, least: 0.1, most: 60 },
  /** Kilobytes of the log that one request carries. */
  logChunkSize: { normal: 100, least: 1, most: 10_000 },
  /** Days. */
  logMaxDays: { normal: 30, least: 1, most: 365 },
  /** Bytes. */
  logFileMaxSize: { normal: 10 * 1024 * 1024, least: 1024, most: 1024 ** 3 },
  // A timer runs for 24 days at most, and would begin anew at once with more.
  updateInterval: { normal: 3600, least: 60, most: 14 * 24 * 3600 },
  firstUpdateInterval: { normal: 20, least: 1, most: 24 * 3600 },
  /** Minutes. */
  pingInterval: { normal: 10, least: 1, most: 24 * 60 },
  cloudFiscalizationIntervalInSec: { normal: 5, least: 1, most: 3600 },
};
type NumberSettings = Record<keyof typeof NUMBER_SETTINGS, number>;

/** The workstation's settings as the files and the buses hold them; further keys of the files travel along. */
export type RetailSettings = NumberSettings & {
  /** Host of the service, optionally with a port. */
  apiHostname: string;
  remoteConfigHostname: string;
  /** The help article on the register. */
  supportUrl: string;
  /** The makers' sites with the documents that a new shop agrees to. */
  siteRu: string;
  siteKz: string;
  siteUz: string;
  /** The makers' tasks, to which the flag editor leads. */
  taskTrackerUrl: string;
  /** How the register is updated on Linux, where it can't replace itself. */
  linuxInstallUrl: string;
  /** The folder that tells what the check of the environment looks for. */
  envCheckConfigUrl: string;
  /** A service that tells the country of the address that asks: `{ "success": true, "country_code": "RU" }`. */
  geolocationUrl: string;
  /** A status that every mark gets in place of the fiscal register's answer. */
  customValidationStatus: string | null;
  /** Wins over the region unless it is "ru". */
  country: 'ru' | 'kz' | 'uz';
  /** The region of the shop's account, as the service told it last: "kg". */
  region?: string;
  /** The fiscal module of Uzbekistan, host and port. */
  urlEPOS: string;
  language: 'ru' | 'uz';

  // Without default: what follows belongs to one installation, and most of it is secret.
  /** Where new versions lie; https, or http on this machine. */
  updateFeedUrl?: string;
  tokenEPOS?: string;
  /** The marking system's host-list service, and the one for tries. */
  markingHostListUrl?: string;
  markingHostListDevUrl?: string;
  /** The id under which the marking system's service on the workstation knows this application. */
  piotSdkId?: string;
  /** The four characters that registers of the Pirit kind ask for. */
  piritPassword?: string;
  /** A text file for the paper of the test register, which then remembers its documents over a restart. */
  testRegisterPaper?: string;
  /** A folder that stands in for every printer: what is printed lies there as files. */
  testPrinterFolder?: string;
  /** Filled into the sign-in form: the account of a demonstration. */
  sampleSignIn?: { username: string; password: string };
  /** Devices of a demonstration, as the workstation would keep them after connecting its own. */
  sampleDevices?: { pinpad?: object; scales?: { port: string; vendor: string } };
  /** The first lesson was shown on this workstation. */
  isTutorialSeen?: boolean;
  /** Takes the reports of errors, which name nobody; without it none leaves the register. */
  errorReportUrl?: string;
  chatHost?: string;
  chatAuthToken?: string;
};

export const DEFAULT_RETAIL_SETTINGS: RetailSettings = {
  apiHostname: 'localhost',
  remoteConfigHostname: NOTIFICATION_CONFIG_HOSTNAME,
  supportUrl: 'https://help.retail.example/register',
  siteRu: 'https://www.retail.example',
  siteKz: 'https://kz.retail.example',
  siteUz: 'https://uz.retail.example',
  taskTrackerUrl: 'https://tasks.retail.example/browse',
  linuxInstallUrl: 'https://help.retail.example/register/linux',
  envCheckConfigUrl: `https://${NOTIFICATION_CONFIG_HOSTNAME}/desktop`,
  geolocationUrl: 'https://geolocation.retail.example/',
  ...mapValues(NUMBER_SETTINGS, ({ normal }) => normal),
  customValidationStatus: null,
  country: 'ru',
  urlEPOS: 'localhost:8347',
  language: 'ru',
};
