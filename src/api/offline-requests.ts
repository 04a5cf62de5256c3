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

  /** The oldest of those that came after the given row. */
  next(after: number, limit: number): Promise<(OfflineRequest & { rowid: number })[]> {
    return this.queryAll('SELECT rowid, * FROM offline_requests WHERE rowid > ? ORDER BY rowid LIMIT ?', after, limit);
  }

  write({ id = appRandomUUID(), url, body }: Omit<OfflineRequest, 'id'> & { id?: string }) {
    return this.run('INSERT INTO offline_requests (id, url, body) VALUES (@id, @url, @body)', { id, url, body });
  }

  deleteById(id: string) {
    return this.run('DELETE FROM offline_requests WHERE id = ?', id);
  }
}
