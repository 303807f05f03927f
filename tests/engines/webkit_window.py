"""A window for WebKitWebDriver that keeps its data in a folder. MiniBrowser can't: under automation it is
always private, and a private window has no file system. Arguments: FOLDER PROXY USER_AGENT"""
import sys
import gi

gi.require_version('Gtk', '3.0')
gi.require_version('WebKit2', '4.1')
from gi.repository import Gtk, WebKit2

# Safari has these; the GTK port has them switched off.
FEATURES = {'StorageAPI', 'StorageAPIEstimate', 'FileSystem', 'FileSystemWritableStream', 'AccessHandle'}

folder, proxy, user_agent = sys.argv[1:4]
settings = WebKit2.Settings(user_agent=user_agent)
# The display has no graphics card, and imitating one takes more work than the app itself.
settings.set_hardware_acceleration_policy(WebKit2.HardwareAccelerationPolicy.NEVER)
features = WebKit2.Settings.get_all_features()
for feature in map(features.get, range(features.get_length())):
    if feature.get_identifier() in FEATURES:
        settings.set_feature_enabled(feature, True)

data = WebKit2.WebsiteDataManager(base_data_directory=f'{folder}/data', base_cache_directory=f'{folder}/cache')
data.set_network_proxy_settings(WebKit2.NetworkProxyMode.CUSTOM, WebKit2.NetworkProxySettings.new(proxy, None))
context = WebKit2.WebContext(website_data_manager=data)


def show(view):
    window = Gtk.Window(default_width=390, default_height=844, child=view)
    view.connect('create', lambda opener, _: show(new_view(related_view=opener)))
    view.connect('close', lambda _: window.destroy())
    window.show_all()
    view.grab_focus()
    return view


def new_view(**origin):
    return WebKit2.WebView(is_controlled_by_automation=True, settings=settings, **origin)


def on_automation(_, session):
    info = WebKit2.ApplicationInfo()
    info.set_name('webkit')
    session.set_application_info(info)
    session.connect('create-web-view', lambda _: show(new_view(web_context=context)))
    session.connect('will-close', Gtk.main_quit)


context.set_automation_allowed(True)
context.connect('automation-started', on_automation)
Gtk.main()
