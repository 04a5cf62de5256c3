/*
 * Gives the page its database access: both DAOs work over the one dbBusClient, which is also
 * exported for direct use beside the account, cashier and query helpers.
 */
import { AssortmentDao } from '#storage/assortment-dao.ts';
import { CounterpartyDao } from '#storage/counterparty-dao.ts';
import { dbBusClient } from '#storage/page/client.ts';

export { accountDbPath, dbApiClient } from '#storage/page/account.ts';
export { cashiersApiClient } from '#storage/page/cashiers.ts';
export { accountConnection, setQueryDb } from '#storage/page/query.ts';
export { dbBusClient };

export const goods = new AssortmentDao(dbBusClient);
export const buyers = new CounterpartyDao(dbBusClient);
