import type { LoginTexts } from './loginTexts';

/** What else is said on the way into the app: each step, and whatever may stand in the way. */
export const setupTexts: LoginTexts = {
  'Your surveys, moves and inventories, with or without a network.': {
    German: 'Ihre Besichtigungen, Umzüge und Inventare, mit und ohne Netz.',
    Spanish: 'Sus visitas, mudanzas e inventarios, con o sin red.',
    French: 'Vos visites, déménagements et inventaires, avec ou sans réseau.',
  },
  'Setup Wizard': {
    German: 'Einrichtung',
    Spanish: 'Asistente de configuración',
    French: 'Assistant de configuration',
  },
  Progress: { German: 'Fortschritt', Spanish: 'Progreso', French: 'Progression' },
  Started: { German: 'Läuft', Spanish: 'En curso', French: 'En cours' },
  Finished: { German: 'Fertig', Spanish: 'Terminado', French: 'Terminé' },
  'Checking your name and password': {
    German: 'Name und Passwort prüfen',
    Spanish: 'Comprobando usuario y contraseña',
    French: 'Vérification du nom et du mot de passe',
  },
  'Receiving the codes and settings of your company': {
    German: 'Codes und Einstellungen Ihrer Firma empfangen',
    Spanish: 'Recibiendo los códigos y ajustes de su empresa',
    French: 'Réception des codes et réglages de votre entreprise',
  },
  'Signing in': { German: 'Anmelden', Spanish: 'Iniciando sesión', French: 'Connexion' },
  'Receiving your jobs': {
    German: 'Ihre Aufträge empfangen',
    Spanish: 'Recibiendo sus trabajos',
    French: 'Réception de vos dossiers',
  },

  'The username or password is incorrect.': {
    German: 'Nutzername oder Passwort ist falsch.',
    Spanish: 'El usuario o la contraseña no es correcto.',
    French: "L'utilisateur ou le mot de passe est incorrect.",
  },
  'The username or password is incorrect. Your office has nobody called "%1".': {
    German: 'Nutzername oder Passwort ist falsch. In Ihrem Büro gibt es niemanden mit dem Namen „%1“.',
    Spanish: 'El usuario o la contraseña no es correcto. En su oficina no hay nadie llamado «%1».',
    French: "L'utilisateur ou le mot de passe est incorrect. Personne ne s'appelle « %1 » dans votre bureau.",
  },
  'The username or password is incorrect. Your office cannot be asked at the moment: only the password that you used last on this device works.':
    {
      German:
        'Nutzername oder Passwort ist falsch. Ihr Büro ist gerade nicht erreichbar: Es gilt nur das Passwort, das Sie auf diesem Gerät zuletzt benutzt haben.',
      Spanish:
        'El usuario o la contraseña no es correcto. Ahora no se puede consultar a su oficina: solo vale la última contraseña que usó en este dispositivo.',
      French:
        "L'utilisateur ou le mot de passe est incorrect. Votre bureau est injoignable pour le moment : seul le dernier mot de passe utilisé sur cet appareil est valable.",
    },
  "This is the first login for this user. You must connect to the internet to perform a user's first login.": {
    German:
      'Dieser Nutzer meldet sich hier zum ersten Mal an. Für die erste Anmeldung muss das Gerät mit dem Internet verbunden sein.',
    Spanish:
      'Es el primer acceso de este usuario. Para el primer acceso, el dispositivo debe estar conectado a internet.',
    French:
      "C'est la première connexion de cet utilisateur. Pour la première connexion, l'appareil doit être relié à internet.",
  },
  'Your database is not responding. Please try again in a few minutes. If the problem persists, please contact your system administrator.':
    {
      German:
        'Ihre Datenbank antwortet nicht. Bitte versuchen Sie es in einigen Minuten noch einmal. Wenn es dann nicht geht, wenden Sie sich bitte an Ihren Systemadministrator.',
      Spanish:
        'Su base de datos no responde. Inténtelo de nuevo dentro de unos minutos. Si el problema continúa, póngase en contacto con el administrador del sistema.',
      French:
        'Votre base de données ne répond pas. Veuillez réessayer dans quelques minutes. Si le problème persiste, contactez votre administrateur système.',
    },
  'Your database is not responding. If this Wi-Fi has a login page of its own, please open that first.': {
    German:
      'Ihre Datenbank antwortet nicht. Wenn dieses WLAN eine eigene Anmeldeseite hat, öffnen Sie bitte zuerst diese.',
    Spanish: 'Su base de datos no responde. Si esta red wifi tiene su propia página de acceso, ábrala primero.',
    French: "Votre base de données ne répond pas. Si ce réseau Wi-Fi a sa propre page de connexion, ouvrez-la d'abord.",
  },
  'The date of this device is wrong. Please correct it in the settings of the device, then login again.': {
    German:
      'Das Datum dieses Geräts ist falsch. Bitte stellen Sie es in den Einstellungen des Geräts richtig und melden Sie sich dann noch einmal an.',
    Spanish:
      'La fecha de este dispositivo no es correcta. Corríjala en los ajustes del dispositivo y vuelva a iniciar sesión.',
    French:
      "La date de cet appareil est fausse. Veuillez la corriger dans les réglages de l'appareil, puis vous reconnecter.",
  },
  'No vehicle selected.': {
    German: 'Kein Fahrzeug gewählt.',
    Spanish: 'No ha elegido ningún vehículo.',
    French: 'Aucun véhicule choisi.',
  },
  'Selected Vehicle is invalid.': {
    German: 'Dieses Fahrzeug gibt es nicht.',
    Spanish: 'El vehículo elegido no existe.',
    French: "Le véhicule choisi n'existe pas.",
  },
  'The list of your office’s staff is not on this device yet. Please refresh the codes, then login again.': {
    German:
      'Die Liste der Mitarbeiter Ihres Büros ist noch nicht auf diesem Gerät. Bitte aktualisieren Sie die Codes und melden Sie sich dann noch einmal an.',
    Spanish:
      'La lista del personal de su oficina aún no está en este dispositivo. Actualice los códigos y vuelva a iniciar sesión.',
    French:
      "La liste du personnel de votre bureau n'est pas encore sur cet appareil. Veuillez rafraîchir les codes, puis vous reconnecter.",
  },
  'This device is full. Please delete photos or apps that you do not need, then try again.': {
    German:
      'Dieses Gerät ist voll. Bitte löschen Sie Fotos oder Apps, die Sie nicht brauchen, und versuchen Sie es dann noch einmal.',
    Spanish: 'Este dispositivo está lleno. Borre fotos o aplicaciones que no necesite e inténtelo de nuevo.',
    French:
      "Cet appareil est plein. Veuillez supprimer des photos ou des applications dont vous n'avez pas besoin, puis réessayer.",
  },
  'Device Full': { German: 'Gerät voll', Spanish: 'Dispositivo lleno', French: 'Appareil plein' },
  'Already Open': { German: 'Schon offen', Spanish: 'Ya está abierto', French: 'Déjà ouvert' },
  'Try again': { German: 'Noch einmal versuchen', Spanish: 'Intentar de nuevo', French: 'Réessayer' },
  'Tavu is already open in another window. Please close that window, then try again.': {
    German:
      'Tavu ist schon in einem anderen Fenster offen. Bitte schließen Sie jenes Fenster und versuchen Sie es dann noch einmal.',
    Spanish: 'Tavu ya está abierto en otra ventana. Cierre esa ventana e inténtelo de nuevo.',
    French: 'Tavu est déjà ouvert dans une autre fenêtre. Veuillez fermer cette fenêtre, puis réessayer.',
  },
  'This Browser Keeps Nothing': {
    German: 'Dieser Browser speichert nichts',
    Spanish: 'Este navegador no guarda nada',
    French: 'Ce navigateur ne garde rien',
  },
  'Your work could not be kept here. Please open Tavu in an up-to-date browser, in a window that is not private, and at an address that begins with https.':
    {
      German:
        'Ihre Arbeit könnte hier nicht gespeichert werden. Bitte öffnen Sie Tavu in einem aktuellen Browser, in einem Fenster, das nicht privat ist, und unter einer Adresse, die mit https beginnt.',
      Spanish:
        'Aquí no se podría guardar su trabajo. Abra Tavu en un navegador actualizado, en una ventana que no sea privada y en una dirección que empiece por https.',
      French:
        "Votre travail ne pourrait pas être gardé ici. Veuillez ouvrir Tavu dans un navigateur à jour, dans une fenêtre qui n'est pas privée et à une adresse qui commence par https.",
    },
  'Your data on this device could not be opened. Please close the app, open it again and login.': {
    German:
      'Ihre Daten auf diesem Gerät konnten nicht geöffnet werden. Bitte schließen Sie die App, öffnen Sie sie wieder und melden Sie sich an.',
    Spanish:
      'No se han podido abrir sus datos en este dispositivo. Cierre la aplicación, ábrala de nuevo e inicie sesión.',
    French:
      "Vos données sur cet appareil n'ont pas pu être ouvertes. Veuillez fermer l'application, la rouvrir et vous connecter.",
  },
  'The office could not be reached. Your changes stay on this device. Please try again later.': {
    German:
      'Das Büro war nicht erreichbar. Ihre Änderungen bleiben auf diesem Gerät. Bitte versuchen Sie es später noch einmal.',
    Spanish:
      'No se ha podido contactar con la oficina. Sus cambios se quedan en este dispositivo. Inténtelo más tarde.',
    French:
      "Le bureau n'a pas pu être joint. Vos modifications restent sur cet appareil. Veuillez réessayer plus tard.",
  },
  'Something else answered in place of the office. If this Wi-Fi has a login page, please open it first. Your changes stay on this device.':
    {
      German:
        'Statt des Büros hat etwas anderes geantwortet. Wenn dieses WLAN eine Anmeldeseite hat, öffnen Sie bitte zuerst diese. Ihre Änderungen bleiben auf diesem Gerät.',
      Spanish:
        'Ha respondido otra cosa en lugar de la oficina. Si esta red wifi tiene una página de acceso, ábrala primero. Sus cambios se quedan en este dispositivo.',
      French:
        "Autre chose a répondu à la place du bureau. Si ce réseau Wi-Fi a une page de connexion, ouvrez-la d'abord. Vos modifications restent sur cet appareil.",
    },

  'Company Code': { German: 'Firmencode', Spanish: 'Código de empresa', French: "Code de l'entreprise" },
  'Please enter the company code that your office gave you.': {
    German: 'Bitte geben Sie den Firmencode ein, den Sie von Ihrem Büro bekommen haben.',
    Spanish: 'Introduzca el código de empresa que le ha dado su oficina.',
    French: "Veuillez saisir le code de l'entreprise que votre bureau vous a donné.",
  },
  'Without the company code this device cannot be set up.': {
    German: 'Ohne den Firmencode kann dieses Gerät nicht eingerichtet werden.',
    Spanish: 'Sin el código de empresa no se puede configurar este dispositivo.',
    French: "Sans le code de l'entreprise, cet appareil ne peut pas être configuré.",
  },

  'Welcome to Tavu. This wizard will guide you through the setup process.': {
    German: 'Willkommen bei Tavu. Dieser Assistent führt Sie durch die Einrichtung.',
    Spanish: 'Bienvenido a Tavu. Este asistente le guiará durante la configuración.',
    French: 'Bienvenue sur Tavu. Cet assistant vous guide pendant la configuration.',
  },
  "Let's Go": { German: "Los geht's", Spanish: 'Empezar', French: "C'est parti" },
  'To complete this wizard you need the username and password that your System Administrator or Brantlow Support issued to you.':
    {
      German:
        'Dafür brauchen Sie den Nutzernamen und das Passwort, die Sie von Ihrem Systemadministrator oder vom Brantlow-Support bekommen haben.',
      Spanish:
        'Para completarlo necesita el usuario y la contraseña que le ha dado el administrador del sistema o el soporte de Brantlow.',
      French:
        "Il vous faut le nom d'utilisateur et le mot de passe que votre administrateur système ou le support Brantlow vous a remis.",
    },
  'Initial Sync': {
    German: 'Erste Synchronisierung',
    Spanish: 'Primera sincronización',
    French: 'Première synchronisation',
  },
  'The setup wizard will now update your device with the codes and settings from your primary Brantlow System. Please be aware this may take a few minutes to complete and it is preferable to do when using a WIFI connection':
    {
      German:
        'Jetzt holt der Assistent die Codes und Einstellungen aus Ihrem Brantlow-System auf dieses Gerät. Das kann einige Minuten dauern und geht am besten über WLAN.',
      Spanish:
        'El asistente traerá ahora a su dispositivo los códigos y ajustes de su sistema Brantlow principal. Puede tardar unos minutos y es preferible hacerlo con una conexión wifi.',
      French:
        "L'assistant va maintenant charger sur votre appareil les codes et réglages de votre système Brantlow principal. Cela peut prendre quelques minutes, de préférence en Wi-Fi.",
    },
  'Select Start Sync to continue': {
    German: 'Weiter geht es mit „Synchronisieren“.',
    Spanish: 'Pulse «Sincronizar» para continuar.',
    French: 'Appuyez sur « Synchroniser » pour continuer.',
  },
  'Start Sync': { German: 'Synchronisieren', Spanish: 'Sincronizar', French: 'Synchroniser' },
  'Next Login to the system using the Username and Password provided to you by your System Administrator or Brantlow Support Team Member':
    {
      German:
        'Melden Sie sich jetzt mit dem Nutzernamen und dem Passwort an, die Sie von Ihrem Systemadministrator oder vom Brantlow-Support bekommen haben.',
      Spanish:
        'Ahora inicie sesión con el usuario y la contraseña que le ha dado el administrador del sistema o el soporte de Brantlow.',
      French:
        "Connectez-vous maintenant avec le nom d'utilisateur et le mot de passe que votre administrateur système ou le support Brantlow vous a remis.",
    },
  'Setup Completed Successfully': {
    German: 'Einrichtung abgeschlossen',
    Spanish: 'Configuración terminada',
    French: 'Configuration terminée',
  },
  'Congratulations. The Wizard has completed successfully. You are ready to get started!': {
    German: 'Glückwunsch, alles ist eingerichtet. Es kann losgehen!',
    Spanish: 'Enhorabuena, todo está configurado. ¡Ya puede empezar!',
    French: 'Félicitations, tout est configuré. Vous pouvez commencer !',
  },
  'Start using Tavu': { German: 'Mit Tavu arbeiten', Spanish: 'Empezar a usar Tavu', French: 'Commencer avec Tavu' },
  Support: { German: 'Hilfe vom Support', Spanish: 'Soporte', French: 'Assistance' },
  'Support ID': { German: 'Support-ID', Spanish: 'ID de soporte', French: "ID d'assistance" },
  'Please enter the Teamviewer Support ID given to you by Brantlow Support': {
    German: 'Bitte geben Sie die Teamviewer-Support-ID ein, die Sie vom Brantlow-Support bekommen haben.',
    Spanish: 'Introduzca el ID de soporte de Teamviewer que le ha dado el soporte de Brantlow.',
    French: "Veuillez saisir l'ID d'assistance Teamviewer que le support Brantlow vous a donné.",
  },
};
