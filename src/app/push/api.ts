/*
 * Adds and removes the two kinds of address for notifications: the token of an Android device and
 * the subscription of a browser. Adding posts a full description, while removing needs just the
 * token or the endpoint, sent as `data`.
 */
import { apiClient } from '@/app/http/apiClient';

type DeviceToken = {
  token: string;
  platform: 'android';
  app_version: string | null;
  version_code: number | null;
  device_name: string;
};

type WebSubscription = {
  endpoint: string;
  keys: Record<string, string>;
  content_encoding: string;
  device_name: string;
};

export const addDeviceToken = (body: DeviceToken) => apiClient.post('/notifications/device-tokens', body);

export const removeDeviceToken = (token: string) =>
  apiClient.delete('/notifications/device-tokens', { data: { token } });

export const addPushSubscription = (body: WebSubscription) =>
  apiClient.post('/notifications/push-subscriptions', body);

export const removePushSubscription = (endpoint: string) =>
  apiClient.delete('/notifications/push-subscriptions', { data: { endpoint } });
