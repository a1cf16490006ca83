/** The connectors that have a name of their own: in the marketplace, for their icon, and in telemetry. */
const KNOWN_PLUGIN_IDS: ReadonlySet<string> = new Set(
  `
  1inch 1password 21st 2chat aave activecampaign adapter adspirer affinity agentmail ahrefs aikido airtable
  airwallex akiflow aleph algolia allo alpaca alphavantage amplemarket amplitude ando apify apollo
  appstoreconnect artie asana ashby atlan atlassian attio aws awsknowledge azure azuredevops base44 basecamp
  beehiiv beeper betterstack bigdatacom binance bird bitbucket bitwarden bland blandai blender blotato box
  bravesearch brevo brex brightdata browserless browseruse buffer buildkite calendly canva carly cartesia
  chatprd chromedevtools circleback clarify clay clerk clickhouse clickup close cloudflare cloudflareapi
  cloudflarebindings cloudflarebuilds cloudflaredocs cloudflareobservability cloudinary coda coinbase
  coingecko coinvest companycam composio confluence context context7 convex coolify craft cronometer
  crustdata mivren mivrenappcontrol mivrenautomationtools mivrenbrowserextension mivrencloud
  mivrencomputeruse mivrengithub mivrenidebrowser mivreninternal mivrenstellun mivrenslacktools
  mivrensubscriptions customerio dart databricks databrickssql datadog dataforseo ddgsearch dealroom
  deepledger deepwiki descript dida365 digitalocean discord dock docusign dropbox eden eightsleep elevenlabs
  eracontext etoro evernote exa excalidraw executor extend falai fanvue fastmail fathom feishu fellow fieldy
  figma filesystem finance firebase firecrawl fireflies floot fmp folk followupboss freee front fullstory
  futu gamma garmin gbrain gitbook github gitkraken gitlab glean gmail godaddy godot gohighlevel gojiberry
  gong google googleads googleanalytics googlecalendar googlechat googledocs googledrive googlehealth
  googlesearchconsole googlesheets googleslides googletasks googleworkspace gopuff gorgias grafana grain
  granola greenhouse orvoforce orvowechat guru gusto harmonic harness harvest hcti helium10 helpscout hevy
  hex heygen heyreach higgsfield highlevel hindsight homeassistant honcho honeybook hospitable hostinger
  hostingeragencyhosting hostingerbilling hostingerdns hostingerdomains hostingerecommerce hostingerhosting
  hostingervps hostingerwordpress housecallpro hubspot huggingface huggingfaceskills hunter hyperframes ibkr
  icloud icloudcalendar idapro ifttt incidentio inkbox instantly interactivebrokersibkr intercom invideo vaz
  jira jobtread jotform juicebox kajabi kalshi kensho kit kite klaviyo kling knowify kraken krea krisp
  laravelboost lark launchdarkly leadconnector lemlist linear linkedin linq littlebird localmcp longbridge
  loom lovable lucid lusha magicpath magicpatterns magnific mailchimp mailerlite mailgun make massive mem
  mem0 memory merchantcenter mercury metaads metabase metricool microsoft365 microsoftteams microsofttodo
  miniorange miro missive mixpanel mobbin monarch monday moneybird mongodb monid moomoo ms365 mssql mural
  mysql n8n navan neon netlify netsuite nexlev nooks northbeam notion obsidian odoo omi omneky onedrive
  openart openbrain openmarket openseo opusclip otter oura outlook outlookcalendar outreach pagerduty
  pandadoc parallel pennylane perplexity phantom picsart pipedrive plain plane planetscale planningcenter
  plaud playwright pocket postbridge postgres posthog postiz postman powerbi pricelabs profound publiccom
  pylon qonto questrade quickbooks quo railway raindrop ramp readai readwise refero render replit resend
  restream revenuecat ringcentralchat ringcentralphone rippling riverside roam robinhood robinhoodtrading
  robloxstudio runpod runway ryze ryzeai salesforce salesloft sanity scrapecreators scys searchatlas semrush
  sentry sequentialthinking seranking serena servicem8 shadcn sharepoint shopify skylight slack sleeper
  slidescom smartlead smartsheet snaptrade snowflake snyk sonarqube sonos spacefast speko square statsig
  statsigreadonlyconsole stripe stripelink sunsama supabase superhumandocs superhumanmail superme
  supermemory svelte syncro tableau tactiq tailscale tally tastytrade tavily teams telegram tessie ticktick
  tiktokforbusiness tinyfish tldraw todoist todoistapi tradingview transcriptapi treg trello trendtrack
  tripsy truthifi tubealfredyoutube turso twenty twiliodocs typeform typefully ubersuggest unifi unity
  unreal unusualwhales upwork usertesting vercel videogen vidiq webflow webull wellnessproject whatsapp
  whoop whop windsor wisprflow withings wix wonder wordpress workable workday workos wpvibe wrike zell
  zellads xero zellmoney zellpublic yahoofinance yahoomail yandextracker ynab you youtrack youtube zapier
  zendesk zernio zoho zohobooks zohocliq zohocrm zohodesk zohoinvoice zohomail zoom zoominfo
  `
    .trim()
    .split(/\s+/),
);

export const isKnownPluginId = (value: unknown): value is string =>
  typeof value === 'string' && KNOWN_PLUGIN_IDS.has(value);
