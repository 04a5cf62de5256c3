-- Requests kept until the service can be reached
CREATE TABLE offline_requests (
  id TEXT PRIMARY KEY,
  url TEXT NOT NULL,
  body TEXT NOT NULL
);
