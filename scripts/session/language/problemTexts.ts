import type { LoginTexts } from './loginTexts';

/** The problems that can prevent a start of the app or a login, with advice for the user. */
export const problemTexts: LoginTexts = {
  'The username or password is incorrect.': {
    German: 'Nutzername oder Passwort ist falsch.',
    Spanish: 'El usuario o la contraseña no es correcto.',
    French: "L'utilisateur ou le mot de passe est incorrect.",
  },
  'Please type your password here: a backup holds the data of your customers.': {
    German: 'Bitte geben Sie hier Ihr Passwort ein: Ein Backup enthält die Daten Ihrer Kunden.',
    Spanish: 'Escriba aquí su contraseña: un backup contiene los datos de sus clientes.',
    French: 'Veuillez saisir ici votre mot de passe : un backup contient les données de vos clients.',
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
  'Your office has not heard from you on this device for more than 4 days. Please connect to the internet to login. Your work is still here.':
    {
      German:
        'Ihr Büro hat auf diesem Gerät seit mehr als 4 Tagen nichts von Ihnen gehört. Zum Anmelden bitte mit dem Internet verbinden. Ihre Arbeit ist noch hier.',
      Spanish:
        'Su oficina no sabe nada de usted en este dispositivo desde hace más de 4 días. Conéctese a internet para acceder. Su trabajo sigue aquí.',
      French:
        "Votre bureau n'a pas eu de vos nouvelles sur cet appareil depuis plus de 4 jours. Connectez-vous à internet pour entrer. Votre travail est toujours là.",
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
  'The address of your office, "serviceUrl" in config.json, must begin with "https://". It is "%1".': {
    German: 'Die Adresse Ihres Büros, „serviceUrl“ in config.json, muss mit „https://“ beginnen. Sie ist „%1“.',
    Spanish: 'La dirección de su oficina, «serviceUrl» en config.json, debe empezar por «https://». Es «%1».',
    French:
      "L'adresse de votre bureau, « serviceUrl » dans config.json, doit commencer par « https:// ». C'est « %1 ».",
  },
  'Your office answers at %1, but does not let this app read it: its server must allow that (CORS).': {
    German: 'Ihr Büro antwortet unter %1, lässt es diese App aber nicht lesen: Sein Server muss das erlauben (CORS).',
    Spanish: 'Su oficina responde en %1, pero no deja que esta app lo lea: su servidor debe permitirlo (CORS).',
    French: 'Votre bureau répond à %1, mais ne laisse pas cette app le lire : son serveur doit le permettre (CORS).',
  },
  'Your office does not answer at %1. Please open this address in the browser: it shows why. The address is "serviceUrl" in config.json.':
    {
      German:
        'Ihr Büro antwortet nicht unter %1. Bitte öffnen Sie diese Adresse im Browser: Er zeigt, warum. Die Adresse ist „serviceUrl“ in config.json.',
      Spanish:
        'Su oficina no responde en %1. Abra esta dirección en el navegador: muestra el motivo. La dirección es «serviceUrl» en config.json.',
      French:
        'Votre bureau ne répond pas à %1. Veuillez ouvrir cette adresse dans le navigateur : il montre pourquoi. C’est « serviceUrl » dans config.json.',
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
  'The office could not be reached. Please try again later.': {
    German: 'Das Büro war nicht erreichbar. Bitte versuchen Sie es später noch einmal.',
    Spanish: 'No se ha podido contactar con la oficina. Inténtelo más tarde.',
    French: "Le bureau n'a pas pu être joint. Veuillez réessayer plus tard.",
  },
  "It is too large for the office's web server.": {
    German: 'Es ist zu groß für den Webserver des Büros.',
    Spanish: 'Es demasiado grande para el servidor web de la oficina.',
    French: 'Cela est trop volumineux pour le serveur web du bureau.',
  },
  'Something else answered in place of the office. If this Wi-Fi has a login page, please open it first.': {
    German:
      'Statt des Büros hat etwas anderes geantwortet. Wenn dieses WLAN eine Anmeldeseite hat, öffnen Sie bitte zuerst diese.',
    Spanish:
      'Ha respondido otra cosa en lugar de la oficina. Si esta red wifi tiene una página de acceso, ábrala primero.',
    French:
      "Autre chose a répondu à la place du bureau. Si ce réseau Wi-Fi a une page de connexion, ouvrez-la d'abord.",
  },
};
