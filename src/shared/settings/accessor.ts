import { COUNTRIES, countryOf } from '#shared/domain/country.ts';
import { build, corsEnvData } from '#shared/run/build.ts';
import type { RetailSettings } from './defaults.ts';

const POS_API_VERSION = '1.0';
const SUGGEST_API_VERSION = '1.0';
const SECOND = 1000;
const MINUTE = 60 * SECOND;

/** The settings as code reads them: every time in milliseconds, addresses whole, each read from the current record. */
export abstract class SettingsAccessor {
  readonly forcedWaitPeriodInSec = 15 * SECOND;

  abstract readSettings(): RetailSettings;

  apiBaseUrl() {
    const host = corsEnvData.corsProxyPrefix + this.apiHostname;
    const scheme = host === '127.0.0.1' || host.startsWith('localhost') ? 'http' : 'https';
    return `${scheme}://${host}/api`;
  }

  get apiHostname() {
    return this.readSettings().apiHostname;
  }
  get posApiUrl() {
    return `${this.apiBaseUrl()}/posap/${POS_API_VERSION}`;
  }
  get suggestApiUrl() {
    return `${this.apiBaseUrl()}/posap/${SUGGEST_API_VERSION}`;
  }
  get remoteConfigUrl() {
    const { corsProxyPrefix } = corsEnvData;
    return `${corsProxyPrefix ? 'http' : 'https'}://${corsProxyPrefix}${this.readSettings().remoteConfigHostname}`;
  }
  get supportUrl() {
    return this.readSettings().supportUrl;
  }

  get httpTimeout() {
    return this.readSettings().httpTimeout * SECOND;
  }
  get onlineSearchTimeout() {
    return this.readSettings().onlineSearchTimeout * SECOND;
  }
  get cloudPingTimeout() {
    return this.readSettings().cloudPingTimeoutInSec * SECOND;
  }
  get updateInterval() {
    return this.readSettings().updateInterval * SECOND;
  }
  get firstUpdateInterval() {
    return this.readSettings().firstUpdateInterval * SECOND;
  }
  get pingInterval() {
    return this.readSettings().pingInterval * MINUTE;
  }

  get logChunkSize() {
    return this.readSettings().logChunkSize;
  }
  get logMaxDays() {
    return this.readSettings().logMaxDays;
  }
  get logFileMaxSize() {
    return this.readSettings().logFileMaxSize;
  }

  /** The marking system's host-list service; empty when the installation names none. */
  get markingHostListUrl() {
    const { markingHostListUrl, markingHostListDevUrl } = this.readSettings();
    return (build.IS_PROD ? markingHostListUrl : markingHostListDevUrl) ?? '';
  }
  get customValidationStatus() {
    return this.readSettings().customValidationStatus;
  }
  /** The fiscal module of Uzbekistan expects it of this register; without one its refusal tells what is missing. */
  get tokenEPOS() {
    return this.readSettings().tokenEPOS;
  }
  get urlEPOS() {
    return this.readSettings().urlEPOS;
  }
  get language() {
    return this.readSettings().language;
  }
  /** As version notices and reports of errors name it: they know no Kyrgyzstan. */
  get country(): RetailSettings['country'] {
    return this.shopCountry === 'kg' ? 'ru' : this.shopCountry;
  }
  /** Where the shop is. */
  get shopCountry() {
    return countryOf(this.readSettings());
  }
  /** What that country asks of the register. */
  get rules() {
    return COUNTRIES[this.shopCountry];
  }
  get isCountryRu() {
    return this.country === 'ru';
  }
  get isCountryKz() {
    return this.country === 'kz';
  }
  get isCountryUz() {
    return this.country === 'uz';
  }

  /** A copy of the whole record. */
  get settingsObject(): RetailSettings {
    return { ...this.readSettings() };
  }
}
