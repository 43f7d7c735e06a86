/** What the service says of the host that serves a person, and of how they log in there. */
export interface HostDescriptor {
  host_identifier?: string
  /** False: through the identity provider of the person's company. */
  native_login?: boolean
  api_url?: string
  gestor_url?: string
  /** The OAuth client, masked (see the host lookup); in use as it is for those who sign on elsewhere. */
  client_id?: string
  secret_id?: string
  zc_doc_type?: string
  country?: string
  /** Whether there is an account for the e-mail address already. */
  registered?: boolean
  sso_sp_login_endpoint?: string
  sso_sp_logout_endpoint?: string
  /** Which of the token's claims the provider wants back at the logout. */
  use_session?: boolean
  use_uid?: boolean
}
