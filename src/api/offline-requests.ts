import { appRandomUUID } from '#shared/run/ids.ts';
import { DAO } from '#storage/dao.ts';

/** A POST that the service has not seen yet. */
export type OfflineRequest = {
  id: string;
  /** The path with its query. */
  url: string;
  /** JSON. */
  body: string;
};

/** The requests kept in the account's database. */
export class OfflineRequestDao extends DAO {
  all(): Promise<OfflineRequest[]> {
    return this.queryAll('SELECT * FROM offline_requests');
  }

  write({ url, body }: Pick<OfflineRequest, 'url' | 'body'>) {
    return this.run('INSERT INTO offline_requests (id, url, body) VALUES (@id, @url, @body)', {
      id: appRandomUUID(),
      url,
      body,
    });
  }

  deleteById(id: string) {
    return this.run('DELETE FROM offline_requests WHERE id = ?', id);
  }
}
