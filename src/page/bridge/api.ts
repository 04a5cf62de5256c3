export { apiConnection } from '#api/client.ts';
export { DravikError } from '#api/errors.ts';
export * from '#api/page/application-module.ts';
export { httpClient, loadImage } from '#api/page/http-client.ts';
export { savedSignInBusClient } from '#api/page/saved-sign-in.ts';
